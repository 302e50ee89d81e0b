#pragma once

#include <atomic>
#include <exception>
#include <memory>
#include <thread>

#include "loader/GameModelLoader.h"

namespace loader {

// Loads the game data on a thread of its own while the caller goes on drawing and asks once a frame whether it is done.
class GameModelLoad {
public:
    explicit GameModelLoad(std::unique_ptr<IGameModelLoader> loader);
    ~GameModelLoad();  // waits for the thread
    GameModelLoad(const GameModelLoad&) = delete;
    GameModelLoad& operator=(const GameModelLoad&) = delete;

    bool IsDone() const { return loadModelThreadDone_.load(std::memory_order_acquire); }
    // Once it is done, and once only: the game data, or the failure, thrown here again.
    Ref<GameModel> Take();

private:
    std::unique_ptr<IGameModelLoader> modelGen_;
    Ref<GameModel> model_;
    std::exception_ptr loadModelThreadException_;
    std::atomic<bool> loadModelThreadDone_ = false;  // written last
    std::thread loadModelThread_;
};

}  // namespace loader
