#include <iostream>

#include "About.h"
#include "designer/ContentTool.h"

int main(int count, char** arguments) {
    AnswerHelpOrVersion(count, arguments, designer::ContentUsage());
    return designer::RunContent({arguments + 1, arguments + count}, std::cout, std::cerr);
}
