/*
 * Runs the loader on a second thread and keeps its model or its exception until Take joins the
 * thread and hands over one of the two.
 */
#include "loader/GameModelLoad.h"

#include <cassert>

#include "models/game/GameModel.h"

namespace loader {

GameModelLoad::GameModelLoad(std::unique_ptr<IGameModelLoader> loader) : modelGen_(std::move(loader)) {
    loadModelThread_ = std::thread([this] {
        // An exception that left the thread's function would end the program.
        try {
            model_ = modelGen_->Load();
        } catch (...) { loadModelThreadException_ = std::current_exception(); }
        // Set on both paths; the release pairs with the acquire in IsDone, so whoever sees true
        // also sees the model or exception.
        loadModelThreadDone_.store(true, std::memory_order_release);
    });
}

GameModelLoad::~GameModelLoad() {
    if (loadModelThread_.joinable()) loadModelThread_.join();
}

Ref<GameModel> GameModelLoad::Take() {
    assert(IsDone() && loadModelThread_.joinable());
    loadModelThread_.join();
    modelGen_ = nullptr;
    if (loadModelThreadException_) std::rethrow_exception(std::exchange(loadModelThreadException_, nullptr));
    return std::exchange(model_, nullptr);
}

}  // namespace loader
