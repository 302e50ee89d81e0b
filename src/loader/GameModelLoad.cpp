#include "loader/GameModelLoad.h"

#include <cassert>

#include "models/game/GameModel.h"

namespace loader {

GameModelLoad::GameModelLoad(std::unique_ptr<IGameModelLoader> loader) : loader_(std::move(loader)) {
    thread_ = std::thread([this] {
        try {
            model_ = loader_->Load();
        } catch (...) { failure_ = std::current_exception(); }
        isDone_.store(true, std::memory_order_release);
    });
}

GameModelLoad::~GameModelLoad() {
    if (thread_.joinable()) thread_.join();
}

Ref<GameModel> GameModelLoad::Take() {
    assert(IsDone() && thread_.joinable());
    thread_.join();
    loader_ = nullptr;
    if (failure_) std::rethrow_exception(std::exchange(failure_, nullptr));
    return std::exchange(model_, nullptr);
}

}  // namespace loader
