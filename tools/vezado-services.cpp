#include "About.h"
#include "host/HostTool.h"

int main(int argc, char** argv) {
    AnswerHelpOrVersion(argc, argv, host::HostUsage());
    return host::RunHostTool(argc, argv);
}
