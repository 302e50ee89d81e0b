#include <iostream>

#include "About.h"
#include "player/SaveFileTool.h"
#include "services/Settings.h"

int main(int argc, char** argv) try {
    AnswerHelpOrVersion(argc, argv, player::SaveFileUsage());
    return player::RunSaveFileTool({argv + 1, argv + argc}, services::ServicesSettings::Shipped(), std::cout,
                                   std::cerr);
} catch (const std::exception& error) {
    std::cerr << "savefile: " << error.what() << "\n";
    return 2;
}
