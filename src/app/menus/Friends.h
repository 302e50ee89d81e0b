#pragma once

#include <memory>

#include "app/Names.h"
#include "services/social/FacebookUtil.h"

namespace app {

// The player's social network. A desktop has none, so he is never logged in to it.
services::FacebookUtil& SocialNetwork();

// The best round that a friend has reached on a map. Hidden while there is none.
class FacebookFriendPanel final : public Component {
public:
    COMPONENT(FacebookFriendPanel, Component)
    void Init(Text mapName);  // shows the best friend as soon as he is known
    void SetScore(std::shared_ptr<const services::TopScore> newScore);

private:
    void Update() override;
    Task<> ShowBest(Text mapName);
    void ShowPicture();

    Weak<Image> difficulty, icon;
    Weak<Label> bestRound, username;
    const Sprite* loadingSprite = nullptr;

    std::shared_ptr<const services::TopScore> score;
    bool showsPicture = false;
    bool dataBound = false;  // name and picture are final
    Text thisMapName;
};

}  // namespace app
