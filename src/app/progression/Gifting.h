#pragma once

#include <optional>
#include <string>

#include "app/Names.h"
#include "player/loot/LootSet.h"

namespace app {

struct GiftMessageModel {
    std::string id, message;
    player::LootSet loot;

    bool Parse(player::GameContext& context, std::string_view json);  // false, and logged, for what is no gift
};

// Takes one gift at each start from the account's inbox. It counts as received only in the save that has its loot.
class Gifting final : public async::Living {
public:
    Task<> LoadGifts();                           // never fails
    void ProcessLoot(Callback completeCallback);  // calls back at once when there is none
    void ConfirmGift(Callback completeCallback);

private:
    std::optional<GiftMessageModel> gift;
};

}  // namespace app
