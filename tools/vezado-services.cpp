/*
 * Hands the whole command line, program name included, to the host tool.
 */
#include "About.h"
#include "host/HostTool.h"

int main(int count, char** arguments) {
    AnswerHelpOrVersion(count, arguments, host::HostUsage());
    return host::RunHostTool(count, arguments);
}
