#include "host/HostTool.h"

int main(int argc, char** argv) { return host::RunHostTool(argc, argv); }
