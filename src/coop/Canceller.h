#pragma once

#include <memory>

#include "async/Task.h"

namespace coop {

// Asks work that is under way to stop at its next look. Copies share one flag.
class Canceller {
public:
    void Cancel() const { *isCancelled_ = true; }
    bool IsCancelled() const { return *isCancelled_; }
    void ThrowIfCancelled() const {
        if (IsCancelled()) throw async::Cancelled();
    }

private:
    std::shared_ptr<bool> isCancelled_ = std::make_shared<bool>(false);
};

}  // namespace coop
