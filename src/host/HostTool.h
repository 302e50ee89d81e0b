#pragma once

namespace host {

// The program `vezado-services`. Exit status: 0, 1 when it cannot do its work, 2 for bad arguments.
int RunHostTool(int argc, char** argv);
const char* HostUsage();

}  // namespace host
