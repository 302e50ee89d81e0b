#pragma once

#include <cstdlib>

// For tests that can be made longer, or be given another seed.
inline int NumberFromEnvironment(const char* name, int usual) {
    const char* asked = std::getenv(name);
    return asked ? std::atoi(asked) : usual;
}
