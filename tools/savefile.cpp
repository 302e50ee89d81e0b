/*
 * Runs the save file tool with the shipped services settings; an exception is printed and ends the
 * program with 2.
 */
#include <iostream>

#include "About.h"
#include "player/SaveFileTool.h"
#include "services/Settings.h"

int main(int count, char** arguments) try {
    AnswerHelpOrVersion(count, arguments, player::SaveFileUsage());
    return player::RunSaveFileTool({arguments + 1, arguments + count}, services::ServicesSettings::Shipped(), std::cout,
                                   std::cerr);
} catch (const std::exception& error) {
    std::cerr << "savefile: " << error.what() << "\n";
    return 2;
}
