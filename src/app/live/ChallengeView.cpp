/*
 * Turns a challenge model into texts, lock states and tiles, and lays them out on the challenge's
 * postcard. ChallengeView::Show is the way in: it settles the map, then the towers, then the
 * rules, and last draws the lock from the mapLocked flag that the first step left behind. The free
 * functions work out single facts, such as a name, a list of rules or whether the player has a
 * fitting tower, and need no view. Several take the model as non-const, and MapOfChallenge does
 * write to it. The tile classes draw one tower each, and the editor's tile also writes its count
 * back into the entry it was given.
 */
#include "app/live/ChallengeView.h"

#include <algorithm>

#include <fmt/format.h>

#include "app/game/UI.h"
#include "app/live/Events.h"
#include "app/menus/MapSelect.h"
#include "app/progression/LootPanels.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Groups.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "maps/MapSet.h"
#include "models/game/Difficulty.h"
#include "models/game/GameModel.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/events/ChallengeEditing.h"
#include "player/events/ServerEvent.h"
#include "util/TextFormat.h"
#include "widgets/CashText.h"
#include "widgets/TowerImages.h"

namespace app {
namespace {

using models::ModeType;
using player::ChallengeType;
using player::DailyChallengeModel;
using player::kGamesOwn;
using player::TowerData;

// MapOfChallenge dereferences the details of this map untested, so it has to be one that UI knows.
constexpr const char* kFallbackMap = "DevaVorod";
constexpr int kMostOfATower = 99;

std::string CountText(const TowerData& entry) { return entry.max == kGamesOwn ? "∞" : std::to_string(entry.max); }

// The two placeholder ids stand for whichever heroes the player's profile names; any other id
// passes through unchanged.
Text TowerMeantBy(Text tower) {
    if (tower == DailyChallengeModel::CHOSENPRIMARYHERO) return Profile().primaryHero;
    return tower == DailyChallengeModel::CHOSENSECONDARYHERO ? Profile().secondaryHero : tower;
}

// One of a hero is no limit worth telling.
bool IsLimited(const TowerData& entry) {
    // An id that the game model lacks counts as not limited. For a plain tower 1 is already a
    // limit, for a hero only 2 or more.
    const models::TowerModel* tower = GameData().GetTowerFromId(entry.tower);
    return tower && entry.max >= (tower->IsHero() ? 2 : 1);
}

// An id may belong to a tower or to a hero, so both lists are asked, after a placeholder has been
// turned into the player's own hero.
bool IsUnlocked(const TowerData& entry) {
    const Text id = TowerMeantBy(entry.tower);
    return CurrentPlayer().HasUnlockedTower(id) || CurrentPlayer().HasUnlockedHero(id);
}

const Sprite* GetDifficultySprite(Text difficulty) {
    static constexpr std::string_view kDifficulties[] = {"easy", "medium", "hard"};
    // The position in this list is the index into the medals, so both must keep the same order. An
    // unknown name gives 3, one past the end, and so no picture as long as there are just three
    // medals.
    const auto index = std::ranges::find(kDifficulties, util::ToLower(difficulty)) - kDifficulties;
    const auto& medals = DifficultySpritesAsset::instance->difficultySprites;
    return index < std::ssize(medals) ? medals[index] : nullptr;
}

// Beside a control: shows a message while that is held down.
class HoldHint final : public Component {
public:
    COMPONENT(HoldHint, Component)

private:
    // A press starts the delayed routine and a release stops it, so a tap shorter than the delay
    // shows nothing. With onlyWhenOff set, a press counts only while the control cannot be used,
    // which lets the message explain why.
    void OnWake() override {
        engine::Control& control = GetObject().Require<engine::Control>();
        Listen(control.OnPointerDownEvent, [this, &control] {
            if (!onlyWhenOff || !control.IsInteractable()) wait = StartRoutine(ShowAfterDelay());
        });
        Listen(control.OnPointerUpEvent, [this] {
            wait.Stop();
            message->SetActive(false);
        });
    }

    Routine ShowAfterDelay() {
        co_await async::RealSeconds(delay);
        message->SetActive(true);
    }

    Weak<Object> message;
    float delay = 0.2f;
    bool onlyWhenOff = false;
    RoutineHandle wait;
};
DEFINE_COMPONENT(HoldHint) { FIELDS(message, delay, onlyWhenOff); }

// What the match begins and ends with, if that is not the usual: a picture and a sentence for each.
std::vector<std::pair<const Sprite*, std::string>> StartOf(const DailyChallengeModel& dcm) {
    const player::StartRules& rules = dcm.startRules;
    const auto& texts = Context().texts;
    std::vector<std::pair<const Sprite*, std::string>> start;
    // The last round is never put before the first: a start at round 40 with an end at 30 reads as
    // 40 to 40.
    const int last = std::max(player::GetEndRound(dcm, GameData()), rules.round);
    // A later start names both ends of the range. A start at round 1 is usual, so then the end is
    // told only if the rules set one.
    if (rules.round > 1) start.emplace_back(GetSprite("cup"), texts.Format("Challenge Rounds", rules.round, last));
    else if (rules.endRound > 0) start.emplace_back(GetSprite("cup"), texts.Format("Challenge Last Round", last));
    if (rules.cash > 0 && dcm.chalType != ChallengeType::Coop)  // a team shares it
        start.emplace_back(GetSprite("coin"), texts.Format("Challenge Cash", CashText(rules.cash)));
    // Leaving early is possible only because lives come last; a new entry that does not concern
    // lives belongs above this line.
    if (rules.maxLives == 1 || dcm.mode == models::ModeType::ZEDADA) return start;  // a modifier or the mode says so
    // A maxLives of 0 means no cap. With lives 150 and maxLives 100 the player starts with 100,
    // and that is what is told; with lives 0 and maxLives 50 the branch below tells the cap
    // instead.
    const int lives = rules.maxLives > 0 ? std::min(rules.lives, rules.maxLives) : rules.lives;
    if (lives > 0) start.emplace_back(GetSprite("heart"), texts.Format("Challenge Lives", lives));
    else if (rules.maxLives > 0)
        start.emplace_back(GetSprite("heart"), texts.Format("Challenge Most Lives", rules.maxLives));
    return start;
}

}  // namespace

const char* ChallengeTitleKey(ChallengeType type) {
    if (type == ChallengeType::Advanced) return "Advanced Daily Challenge";
    return type == ChallengeType::Coop ? "CoopDailyChallenge" : "Daily Challenge";
}

// A player's own name for his challenge is the same in every language.
std::string ChallengeName(const DailyChallengeModel& dcm) {
    if (!dcm.name || dcm.name->empty()) return {};
    return dcm.IsUserChallenge() ? *dcm.name : player::TranslatedEventName(Context().texts, *dcm.name);
}

std::string DifficultyAndMode(const DailyChallengeModel& dcm) {
    return GetText(dcm.difficulty.View()) + " - " + GetText(fmt::format("Mode {}", dcm.mode.View()));
}

// Gives a text even for 0, which means no limit, so callers test maxTowers themselves or hide the
// label.
std::string MaxTowersText(const DailyChallengeModel& dcm) {
    return fmt::format("{}: {}", GetText("Max"), dcm.maxTowers);
}

// Builds one line per rule: the mode, the start, the towers, the tower limit, then the modifiers.
// It shares StartOf with ChallengeView::ShowRules, so a change there shows up both in this text
// and among the icons.
std::string RulesInWords(DailyChallengeModel& dcm) {
    const auto listed = [](std::vector<TowerData> towers) {
        std::string names;
        for (const TowerData& entry : towers) {
            // Heroes are passed over, so a list of heroes alone gives an empty text.
            if (!entry.isHero) names += (names.empty() ? "" : ", ") + GetText(entry.tower.View());
        }
        return names;
    };
    std::string rules;
    const auto add = [&rules](const std::string& rule) { rules += (rules.empty() ? "" : "\n") + rule; };
    if (dcm.mode != ModeType::Standard) add(GetText(fmt::format("Mode {}", dcm.mode.View())));
    for (const auto& [picture, rule] : StartOf(dcm)) add(rule);
    // If nothing is excluded there is no tower rule to tell, even when the challenge is set to
    // display the included ones.
    if (!dcm.GetExcludedTowers(GameData(), true).empty()) {
        add(dcm.displayIncludedTowers
                ? Context().texts.Format("Challenge Only", listed(dcm.GetAvailableTowers(GameData())))
                : Context().texts.Format("Challenge Without", listed(dcm.GetExcludedTowers(GameData(), true))));
    }
    if (dcm.maxTowers > 0) add(MaxTowersText(dcm));
    for (const player::ChallengeModifiers modifier : dcm.GetModList())
        add(DailyChallengeModel::GetModDescription(Context(), modifier));
    return rules;
}

bool HasTowerFor(DailyChallengeModel& dcm) {
    const std::vector<TowerData> allowed = dcm.GetAvailableTowers(GameData());
    // Heroes count only if the list holds nothing else. With a hero unlocked but each plain tower
    // of a mixed list locked, the answer is no. An empty list passes this test, yet any_of below
    // then finds nothing and the answer is still no.
    const bool isForHeroes = std::ranges::all_of(allowed, &TowerData::isHero);
    return std::ranges::any_of(
        allowed, [=](const TowerData& entry) { return (isForHeroes || !entry.isHero) && IsUnlocked(entry); });
}

const maps::MapDetails& MapOfChallenge(DailyChallengeModel& dcm) {
    // The replacement stays in the model, so later readers of dcm.map see the fallback too.
    if (!UI::instance->GetMapDetailsForMapName(dcm.map)) dcm.map = kFallbackMap;
    return *UI::instance->GetMapDetailsForMapName(dcm.map);
}

bool IsMapLocked(const DailyChallengeModel& dcm, const maps::MapDetails& map) {
    // Outside co-op a map is locked when the player has not opened it and could not open it now
    // either.
    return dcm.chalType != ChallengeType::Coop && !CurrentPlayer().IsMapOpen(map.id) && !IsReadyToOpen(map);
}

util::TimeSpan TimeLeftOf(const DailyChallengeModel& dcm) {
    return dcm.chalType == ChallengeType::Coop ? TimeUntil(dcm.endTimeUTC)
                                               : Context().time.GetDailyTimeRemaining(dcm.endTimeUTC);
}

// ---- the tiles ------------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(DCTowerDisplay) {
    FIELDS(imgLoader, towerCountGO, excludedGO, towerCountTxt);
    // A tile may do without a name, and Show tests for it. FitTiles does not, so the template used
    // by ChallengeView needs one.
    OPTIONAL_FIELDS(towerName);
}

void DCTowerDisplay::Show(const TowerData& tower, bool excluded, bool showCount) {
    // The picture is that of the hero the player has chosen, while the name below stays general
    // for the primary one.
    imgLoader->Load(TowerMeantBy(tower.tower), false, excluded);
    const bool isOwnHero = tower.tower == DailyChallengeModel::CHOSENPRIMARYHERO;
    if (towerName) towerName->SetKey(isOwnHero ? "EditorOwnHero" : tower.tower.View());
    excludedGO->SetActive(excluded);
    towerCountGO->SetActive(showCount);
    towerCountTxt->SetText(CountText(tower));
}

DEFINE_COMPONENT(DCModTowerDisplay) { FIELDS(plusBtn, minusBtn, addRemoveBtn); }

void DCModTowerDisplay::OnWake() {
    Listen(plusBtn->onClick, &DCModTowerDisplay::PlusClicked);
    Listen(minusBtn->onClick, &DCModTowerDisplay::MinusClicked);
}

// Keeps a pointer to the entry, not a copy, so the buttons change the caller's data directly. The
// tile starts without its count and its plus and minus buttons.
void DCModTowerDisplay::Init(TowerData& edited) {
    towerData = &edited;
    Show(edited, false, false);
    ShowTowerCounts(false);
}

void DCModTowerDisplay::ShowTowerCounts(bool show) {
    // Heroes get no count and no buttons, whatever the caller asks for.
    show = show && !towerData->isHero;
    towerCountGO->SetActive(show);
    plusBtn->SetActive(show);
    minusBtn->SetActive(show);
    towerCountTxt->SetText(CountText(*towerData));
}

// Clamping before adding keeps the result within 1 to 99: anything below 1 becomes 1, 98 becomes
// 99, and 99 is first cut to 98 and so stays 99.
void DCModTowerDisplay::PlusClicked() { SetCount(std::clamp(towerData->max, 0, kMostOfATower - 1) + 1); }

// Steps down to 1 and from there to kGamesOwn, shown as ∞: 3 gives 2, and 1 gives ∞. A further
// click leaves it at ∞.
void DCModTowerDisplay::MinusClicked() { SetCount(towerData->max > 1 ? towerData->max - 1 : kGamesOwn); }

void DCModTowerDisplay::SetCount(int max) {
    towerData->max = max;
    ShowTowerCounts(true);
}

// A later ShowTowerCounts(true) brings plus and minus back for a plain tower, so this has to come
// after it.
void DCModTowerDisplay::HideButtons() {
    plusBtn->SetActive(false);
    minusBtn->SetActive(false);
    addRemoveBtn->SetEnabled(false);
}

std::vector<DCTowerDisplay*> ListTowers(DailyChallengeModel& dcm, const Object& tileTemplate,
                                        engine::ScrollView& view) {
    const bool included = dcm.displayIncludedTowers;
    // One limited tower is enough to put counts on the tiles, so that the others can be compared
    // with it. Excluded towers get none.
    const bool showCounts = included && std::ranges::any_of(dcm.towers, IsLimited);
    // The old tiles go first, so pointers returned by an earlier call for the same view must not
    // be used after this.
    view.Content().DestroyChildren();
    std::vector<DCTowerDisplay*> tiles;
    for (const TowerData& entry :
         included ? dcm.GetAvailableTowers(GameData()) : dcm.GetExcludedTowers(GameData(), true)) {
        tiles.push_back(&tileTemplate.Instantiate(entry.tower, view.Content()).Require<DCTowerDisplay>());
        tiles.back()->Show(entry, !included, showCounts && entry.max >= 0);
    }
    view.SetOffset(0);
    return tiles;
}

// ---- the whole ------------------------------------------------------------------------------------------------------

DEFINE_COMPONENT(ChallengeView) {
    FIELDS(mapImage, mapName, mapLock, lockReason, difficulty, difficultyImage);
    FIELDS(vezadosAvaliableTxt, vezadosExcludedTxt, maxTowerObject, maxTowerTxt, noTowers, towerTile, towerScrollRect);
    FIELDS(modifierContent, modifierIcon, modifierInfo, modifierText, noModifiers, modTheme);
    FIELDS(shelf, ruleList, fullShelf, shortShelf);
}

void ChallengeView::Show(DailyChallengeModel& dcm) {
    // SetMap has to come first: it sets mapLocked, which ShowLock reads.
    SetMap(dcm);
    ShowTowers(dcm);
    ShowRules(dcm);
    ShowLock(mapLocked);
}

// Show draws the lock for the map alone; this also draws it for missing towers. Both flags come
// from the last Show, so call that first.
bool ChallengeView::BarIfLocked() {
    ShowLock(mapLocked || towersLocked);
    return mapLocked || towersLocked;
}

void ChallengeView::ShowLock(bool locked) {
    mapImage->grey = locked;
    mapLock->SetActive(locked);
    // If both the map and the towers are wanting, the map is the reason given.
    lockReason->SetKey(mapLocked ? "Challenge Map Locked" : "Challenge Towers Locked");
}

void ChallengeView::SetMap(DailyChallengeModel& dcm) {
    // This may replace dcm.map, so the lock, the picture and the name are all taken from the
    // details it returns.
    const maps::MapDetails& map = MapOfChallenge(dcm);
    mapLocked = IsMapLocked(dcm, map);
    mapImage->SetSprite(map.mapSprite);
    const std::string name = ChallengeName(dcm);
    mapName->SetLiteral(name.empty() ? GetText(map.id.View()) : name);

    difficultyImage->SetSprite(GetDifficultySprite(dcm.difficulty));
    difficulty->SetText(DifficultyAndMode(dcm));
}

void ChallengeView::ShowTowers(DailyChallengeModel& dcm) {
    const bool included = dcm.displayIncludedTowers;
    vezadosAvaliableTxt->SetActive(included);
    vezadosExcludedTxt->SetActive(!included);
    maxTowerObject->SetActive(dcm.maxTowers > 0);
    maxTowerTxt->SetText(MaxTowersText(dcm));

    const std::size_t count =
        included ? dcm.GetAvailableTowers(GameData()).size() : dcm.GetExcludedTowers(GameData(), true).size();
    // The tiles are copied from towerTile, whose name size FitTiles sets, so it must run before
    // ListTowers. The count above picks its list the same way as ListTowers does.
    FitTiles(static_cast<int>(count));
    ListTowers(dcm, *towerTile, *towerScrollRect);
    noTowers->SetActive(!included && count == 0);
    // In co-op a hero does not count beside plain towers; otherwise one unlocked entry of either
    // kind is enough. An empty list of allowed towers counts as locked.
    towersLocked = dcm.chalType == ChallengeType::Coop
                       ? !HasTowerFor(dcm)
                       : std::ranges::none_of(dcm.GetAvailableTowers(GameData()), IsUnlocked);
}

// A short list is one row of larger packets on a lower shelf, which leaves more room to the rules. What fits into two
// rows is shared out between them.
void ChallengeView::FitTiles(int count) {
    constexpr int kColumns = 7;
    constexpr float kLargest = 1.28f, kMargin = 12, kNameSize = 44;
    constexpr Vector2 kCell{250, 306}, kTallCell{250, 340};
    const bool isShort = count > 0 && count <= kColumns;
    // The shelf hangs from its top edge, so only its lower edge moves. The rule list then takes
    // that edge as its top, which is why the shelf is set first.
    shelf->SetOffsetMin({shelf->OffsetMin().x, shelf->OffsetMax().y - (isShort ? shortShelf : fullShelf)});
    ruleList->SetOffsets(ruleList->OffsetMin(), {ruleList->OffsetMax().x, shelf->OffsetMin().y});

    auto& grid = towerScrollRect->Content().Require<engine::Grid>();
    const Vector2 view = towerScrollRect->GetObject().Size();
    // How many unscaled cells fit side by side; n cells have n - 1 gaps, hence the one gap added.
    // A view 1596 wide with a gap of 10 gives 1582 / 260, about 6.08: five towers are scaled by
    // about 1.22, while four would get 1.52 and are held to 1.28.
    const float room = (view.x - 2 * kMargin + grid.gap.x) / (kCell.x + grid.gap.x);
    const float scale = isShort ? std::min(room / count, kLargest) : 1;
    // Beyond seven towers the columns are half the count, rounded up: 9 towers take 5 columns.
    // From 13 on it stays at 7, so 20 towers run to a third row.
    grid.columns = isShort ? count : std::min((count + 1) / 2, kColumns);
    grid.cell = isShort ? kTallCell * scale : kCell;
    // A single row is centred in the height of the view, but never closer to the top than the
    // margin.
    grid.padding.top = isShort ? std::max((view.y - grid.cell.y) / 2, kMargin) : kMargin + 4;
    towerTile->Require<DCTowerDisplay>().towerName->size = kNameSize * scale;
}

// As few columns as their lines leave room for.
void ChallengeView::FitRules(int count) {
    constexpr int kMostColumns = 4;
    constexpr float kLine = 90, kHighest = 116;
    auto& grid = modifierContent->Require<engine::Grid>();
    const Vector2 room = modifierContent->Size();
    // Division rounded up: 7 rules in 3 columns need (7 + 2) / 3 = 3 rows.
    const auto rows = [count](int columns) { return static_cast<float>((count + columns - 1) / columns); };
    grid.columns = 2;
    while (grid.columns < kMostColumns && rows(grid.columns) * kLine > room.y) ++grid.columns;
    // The width is shared out after taking off the gaps between columns. For 9 rules in a height
    // of 400, two columns would need 5 rows or 450, so three are used; each row could be 133 high
    // and is held to 116.
    grid.cell = {(room.x + grid.gap.x) / grid.columns - grid.gap.x, std::min(room.y / rows(grid.columns), kHighest)};
}

void ChallengeView::ShowRules(const DailyChallengeModel& dcm) {
    const std::vector<player::ChallengeModifiers> modifiers = dcm.GetModList();
    const auto start = StartOf(dcm);
    const int count = static_cast<int>(start.size() + modifiers.size());
    noModifiers->SetActive(count == 0);
    modifierInfo->SetActive(false);
    modifierContent->DestroyChildren();
    // FitRules divides by the number of rows, which would be 0 without rules.
    if (count > 0) FitRules(count);
    for (std::size_t i = 0; i < start.size(); ++i) AddRule(fmt::format("Start{}", i), start[i].first, start[i].second);
    for (const player::ChallengeModifiers modifier : modifiers) {
        // The modifier's number picks its picture, so the theme's sprites must follow the order of
        // the enum.
        const int index = static_cast<int>(modifier);
        AddRule(fmt::format("Modifier{}", index), modTheme->SpriteOf(index),
                DailyChallengeModel::GetModDescription(Context(), modifier));
    }
}

void ChallengeView::AddRule(const std::string& name, const Sprite* picture, const std::string& description) {
    Object& icon = modifierIcon->Instantiate(name, *modifierContent);
    icon.FindBelow<Image>()->SetSprite(picture);
    icon.FindBelow<Label>()->SetText(description);
    // The handler outlives this call, so it keeps its own copy of the description. It sets the
    // text and the place of the shared info box, not its visibility.
    Listen(icon.Require<Button>().OnPointerDownEvent, [this, description, icon = Weak(&icon)] {
        modifierText->SetText(description);
        modifierInfo->SetWorldPosition(icon->WorldPosition());
    });
}

}  // namespace app
