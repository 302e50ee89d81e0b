#pragma once

#include <fmt/format.h>

#include <utility>

#include "engine/objects/Component.h"
#include "engine/objects/Whereabouts.h"

namespace engine {

// While it lives, a crash is put down to this component.
class Running {
public:
    explicit Running(const Component& component) : before_(std::exchange(current_, &component)) {}
    Running(const Running&) = delete;
    ~Running() { current_ = before_; }

    // "MainMenu of HomeUI:Canvas/Home (scenes/menus/HomeUI.xml:4)"; empty between two components.
    static std::string Name() {
        return current_ ? fmt::format("{} of {}", current_->Class().name.View(), Whereabouts(current_->GetObject()))
                        : "";
    }

private:
    static inline const Component* current_ = nullptr;
    const Component* before_;
};

}  // namespace engine
