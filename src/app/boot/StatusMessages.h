#pragma once

#include <string>

// What a step of the start-up tells the loading screen while it runs.
namespace app {

struct ProgressMessageObject {
    void Set(float progress, std::string subMessage) { *this = {true, progress, std::move(subMessage)}; }
    void Reset() { *this = {}; }

    bool isValid = false;
    float Progress = 0;  // to 1
    std::string SubMessage;
};

struct SimpleMessageObject {
    void Set(std::string message) { *this = {true, std::move(message)}; }
    void Reset() { *this = {}; }

    bool isValid = false;
    std::string Message;
};

}  // namespace app
