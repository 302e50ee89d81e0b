#pragma once

#include <memory>
#include <string>
#include <vector>

#include "app/Names.h"
#include "player/events/DailyChallengeModel.h"

namespace engine {
class ScrollView;
}
namespace maps {
class MapDetails;
}
namespace widgets {
class TowerImageLoader;
}

// How a challenge is shown, be it a day's, a race's or a player's. The templates are in ui/live/challenge.xml.
namespace app {

class ModIconTheme;

using Challenge = std::shared_ptr<player::DailyChallengeModel>;

const char* ChallengeTitleKey(player::ChallengeType type);
std::string ChallengeName(const player::DailyChallengeModel& dcm);  // empty for one that has none
std::string DifficultyAndMode(const player::DailyChallengeModel& dcm);
std::string MaxTowersText(const player::DailyChallengeModel& dcm);
std::string RulesInWords(player::DailyChallengeModel& dcm);  // all that is not the usual
// A hero alone is no team mate, unless the challenge is for heroes.
bool HasTowerFor(player::DailyChallengeModel& dcm);
// A map that the game lacks is replaced, in the challenge itself.
const maps::MapDetails& MapOfChallenge(player::DailyChallengeModel& dcm);
bool IsMapLocked(const player::DailyChallengeModel& dcm, const maps::MapDetails& map);  // a lobby admits anybody
util::TimeSpan TimeLeftOf(const player::DailyChallengeModel& dcm);

// A tower that a challenge allows or excludes.
class DCTowerDisplay : public Component {
public:
    COMPONENT(DCTowerDisplay, Component)
    void Show(const player::TowerData& tower, bool excluded, bool showCount);

    Weak<TowerImageLoader> imgLoader;
    Weak<Object> towerCountGO, excludedGO;
    Weak<Label> towerCountTxt, towerName;
};

// The editor's tile, which sets how many of the tower may be built: any number, or 1 to 99.
class DCModTowerDisplay : public DCTowerDisplay {
public:
    COMPONENT(DCModTowerDisplay, DCTowerDisplay)

    void Init(player::TowerData& edited);  // which must stay where it is while this tile lives
    void ShowTowerCounts(bool show);
    void PlusClicked();
    void MinusClicked();
    void HideButtons();

    player::TowerData* towerData = nullptr;
    Weak<Button> plusBtn, minusBtn, addRemoveBtn;

private:
    void OnWake() override;
    void SetCount(int max);
};

// Fills the view with a tile for each tower that the challenge allows, or else for each that it excludes.
std::vector<DCTowerDisplay*> ListTowers(player::DailyChallengeModel& dcm, const Object& tileTemplate,
                                        engine::ScrollView& view);

// The map, the difficulty, the towers and the modifiers.
class ChallengeView final : public Component {
public:
    COMPONENT(ChallengeView, Component)

    // A map that the game lacks is replaced, in the challenge itself.
    void Show(player::DailyChallengeModel& dcm);
    bool BarIfLocked();  // for want of the map or of towers; the postcard then says which

    // Of the challenge shown last; the screen decides whether they bar it.
    bool mapLocked = false;
    bool towersLocked = false;  // the player has none of those that it allows

private:
    void ShowLock(bool locked);
    void SetMap(player::DailyChallengeModel& dcm);
    void ShowTowers(player::DailyChallengeModel& dcm);
    void FitTiles(int count);
    void FitRules(int count);
    void ShowRules(const player::DailyChallengeModel& dcm);
    void AddRule(const std::string& name, const Sprite* picture, const std::string& description);

    Weak<Image> mapImage, difficultyImage;
    Weak<Label> mapName, difficulty, vezadosAvaliableTxt, vezadosExcludedTxt, maxTowerTxt, modifierText, lockReason;
    Weak<ModIconTheme> modTheme;
    Weak<Object> mapLock, maxTowerObject, noTowers, towerTile;
    Weak<engine::ScrollView> towerScrollRect;
    Weak<Object> modifierContent, modifierIcon, modifierInfo, noModifiers, shelf, ruleList;
    float fullShelf = 0, shortShelf = 0;  // the height of the towers' shelf, and with a single row
};

}  // namespace app
