#pragma once

#include <memory>

#include "app/Names.h"
#include "services/social/FacebookUtil.h"

namespace app {

// The current player's, made at its first use. A desktop has no such network: he is never logged in to it.
services::FacebookUtil& SocialNetwork();

// One friend's best round on a map. It is hidden until it has one.
class FacebookFriendPanel final : public Component {
public:
    COMPONENT(FacebookFriendPanel, Component)
    void Init(Text mapName);  // shows the best of them, when that is known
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
