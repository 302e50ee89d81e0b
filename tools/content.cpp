#include <iostream>

#include "designer/ContentTool.h"

int main(int count, char** arguments) {
    return designer::RunContent({arguments + 1, arguments + count}, std::cout, std::cerr);
}
