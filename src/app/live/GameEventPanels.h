#pragma once

#include <memory>
#include <string>

#include "app/live/ChallengeView.h"

namespace player {
class TaskCache;
}

// The entries of the events hub.
namespace app {

class LootPanel;

class GameEventPanel : public Component {
public:
    COMPONENT(GameEventPanel, Component)
    using Event = std::shared_ptr<const player::ServerEvent>;
    using Cache = Weak<player::TaskCache>;

    void ToggleDisplay(bool on) { SetActive(on); }  // a hidden one leaves no gap
    void SetPanelClickedEvent(Callback handler) { panelClicked = std::move(handler); }

    int panelPriority = 0;  // the highest stands on top

protected:
    // These show the panel when its picture is there. A failure is logged, and leaves all as it is.
    void LoadImageFromCache(std::string imageName, Cache cache);  // one of the game's own, else of the settings' host
    Task<> LoadImageFromCache(std::string url, std::string cacheKey, Cache cache);
    static void OpenAddress(const std::string& url);

    Weak<Image> image;

private:
    void OnClicked();

    Callback panelClicked;
};

class DailyChallengePanel final : public GameEventPanel {
public:
    COMPONENT(DailyChallengePanel, GameEventPanel)
    void Bind(Challenge challenge, int priority);

private:
    void Update() override;

    Challenge dcm;
    Weak<Label> title, mapName, difficulty, date;
    Weak<Image> titleBannerImg, titleBannerIconImg;
    std::vector<const Sprite*> titleBanners, titleBannerIcons;  // by the type of challenge
    Weak<LootPanel> lootPanel;
    Weak<Object> claimedPanel, mapLock;
};

class RaceEventPanel final : public GameEventPanel {
public:
    COMPONENT(RaceEventPanel, GameEventPanel)
    void Bind(Event event, int priority, Cache cache);

private:
    void Update() override;

    Event raceEvent;
    Weak<Label> raceName, difficulty, date;
};

class BannerPanel final : public GameEventPanel {
public:
    COMPONENT(BannerPanel, GameEventPanel)
    void Bind(Event event, Cache cache);

private:
    void Update() override;

    Event model;
    Weak<Label> eventName, date;
    Weak<Object> dateContainer;
    Weak<Object> candyNews;  // for the festival of the same name as the candy event
};

class CrossPromoPanel final : public GameEventPanel {
public:
    COMPONENT(CrossPromoPanel, GameEventPanel)
    void Bind(const std::string& imageUrl, std::string linkUrl, int priority, Cache cache);
};

}  // namespace app
