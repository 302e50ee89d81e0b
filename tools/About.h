#pragma once

#include <cstdio>
#include <cstdlib>
#include <string>
#include <string_view>

// First thing in every `main`: if an argument is --help or --version, answers that and ends the process.
inline void AnswerHelpOrVersion(int count, char** arguments, const std::string& usage) {
    for (int i = 1; i < count; ++i) {
        const std::string_view argument = arguments[i];
        if (argument != "--help" && argument != "--version") continue;
        std::fputs(argument == "--help" ? usage.c_str() : PROGRAM_NAME " " VEZADO_VERSION "\n", stdout);
        std::exit(std::fflush(stdout) == 0 ? 0 : 2);
    }
}
