// The developer's panel of a match. F12 shows and hides it; without --dev, its TurnOffOnRelease takes it away.

#include <fstream>

#include <fmt/format.h>

#include "app/game/InGame.h"
#include "app/game/InputManager.h"
#include "app/game/TimeManager.h"
#include "app/hud/QuorbMenu.h"
#include "app/hud/TowerSelectionMenu.h"
#include "async/Loop.h"
#include "bridge/VistaToSimulation.h"
#include "bridge/save/SaveCheck.h"
#include "display/scene/CameraLookup.h"
#include "engine/Input.h"
#include "engine/objects/Describe.h"
#include "engine/ui/Label.h"
#include "engine/world/Camera.h"
#include "json/Writer.h"
#include "models/projectiles/FlightModels.h"
#include "models/projectiles/ProjectileModel.h"
#include "models/projectiles/TravelModels.h"
#include "models/quorbs/QuorbModel.h"
#include "models/towers/TowerModel.h"
#include "player/GameContext.h"
#include "player/KavuPlayer.h"
#include "player/MapSaveDataModel.h"
#include "player/files/File.h"
#include "util/Log.h"

namespace app {
namespace {

bool IsShiftHeld() { return engine::Input::Current().IsHeld(engine::Key::LeftShift); }

// SaveState and LoadState both come through here, so they agree on the path. An unreadable file is
// tolerated, which is why LoadState has to test the content for null.
player::File<player::MapSaveDataModel> OpenStateFile() {
    const std::string savePath = Context().paths.folders.data + "/save.bin";
    return player::FileStorage::Load<player::MapSaveDataModel>(savePath, {.ignoreIfNotReadable = true});
}

// Lists the numbers child by child, so a shot with two damage models gets two pairs of damage
// lines, and one without an AgeModel gets no age line.
std::string CutDownProjectileModel(const models::ProjectileModel& shot) {
    std::string text = fmt::format("--Pierce: {}\n--Radius: {}\n", shot.CappedPierce(), shot.radius);
    for (const auto& damage : shot.GetChildren<models::DamageModel>()) {
        // The list of damage types may be empty, and then its first element must not be read; the
        // line is printed with an empty type instead. Of several types, the first is shown.
        const Text type = damage.damageTypes.begin() == damage.damageTypes.end() ? Text("") : damage.damageTypes[0];
        text += fmt::format("--Damage: {}\n--Damage Type: {}\n", damage.CappedDamage(), type.View());
    }
    for (const auto& travel : shot.GetChildren<models::TravelStraitModel>()) {
        text += fmt::format("--Speed: {}\n--Lifespan: {}\n", travel.speed, travel.lifespan);
    }
    for (const auto& age : shot.GetChildren<models::AgeModel>()) text += fmt::format("--Age: {}\n", age.lifespan);
    return text;
}

// The key is written inside the lambda, so it goes out together with a value. A kind that the
// switch does not handle leaves neither, where a key written up front would break the JSON.
void WriteField(json::Writer& out, const models::FieldInfo& field, const models::Model& definition) {
    const auto member = [&]() -> json::Writer& {
        out.Key(field.Name());
        return out;
    };
    switch (field.kind) {
        case models::FieldKind::Int: return member().Number(std::int64_t{field.In<int>(definition)});
        case models::FieldKind::Float: return member().Number(field.In<float>(definition));
        case models::FieldKind::Bool: return member().Bool(field.In<bool>(definition));
        case models::FieldKind::Text: return member().String(field.In<Text>(definition).View());
        case models::FieldKind::ValueArray:
            // This has to return before member() is called, or the key of an array of other values
            // would stand there without a value.
            if (field.valueKind != models::FieldKind::Text) return;
            member().Open('[');
            for (const Text text : field.In<models::Array<Text>>(definition)) out.String(text.View());
            return out.Close(']');
        default: return;
    }
}

// Its numbers, switches and texts, and the same of its children.
void WriteDefinition(json::Writer& out, const models::Model& definition) {
    out.Open('{');
    for (const models::FieldInfo& field : definition.Class().AllFields()) WriteField(out, field, definition);
    out.Key("children");
    out.Open('[');
    // Recurses depth first and ends at a model without children, which writes an empty list. It
    // relies on the definitions being a tree: a model that contained itself would not end.
    for (const models::Model& child : definition.GetChildren<models::Model>()) WriteDefinition(out, child);
    out.Close(']');
    out.Close('}');
}

std::string ToJson(const models::Model& definition) {
    json::Writer out({});
    WriteDefinition(out, definition);
    return out.Take();
}

// The component behind the panel's buttons. The switches it flips live with the player, the match,
// the clock or the simulation, so they outlast the panel being hidden.
class Cheats final : public Component {
public:
    COMPONENT(Cheats, Component)

private:
    void OnEnable() override { debugButtons->SetActive(false); }
    void Update() override {
        if (engine::Input::Current().WasPressed(engine::Key::F12)) CheatStepSimulation();
        // Copied from the flag in each frame, so CheatToggleFPS has to change nothing but the
        // flag.
        frameRate->SetActive(InGame::instance->fpsCounter);
        UpdateTowerDetails();
    }
    // Runs in each frame and writes an empty text when the details are switched off or no living
    // tower is selected, so that old details do not stay on the screen.
    void UpdateTowerDetails() {
        const InGame& ig = *InGame::instance;
        const TowerHandle tower = ig.showTowerDetails ? ig.im->SelectedTower() : nullptr;
        // The handle is a shared pointer and can outlive its tower in the simulation, so being
        // non-null is not enough.
        const bool stands = tower && !tower->IsDestroyed();
        ig.debugText->SetLiteral(stands ? TowerSelectionMenu::GetCutDownTowerDetails(*tower->Def()) : "");
    }

    // Flips what the object itself says, so there is no second flag that could disagree with it
    // after OnEnable has hidden the panel.
    void CheatStepSimulation() { debugButtons->SetActive(!debugButtons->IsActiveSelf()); }
    // Each flag is flipped on its own, so two flags that differ beforehand still differ
    // afterwards. The match is told after both have changed, so that its listeners read the new
    // values.
    void CheatUnlockUpgrades() {
        CurrentPlayer().debugUnlockAllUpgrades ^= true;
        CurrentPlayer().debugUnlockAllTowers ^= true;
        InGame::instance->UnlocksChanged();
        InGame::instance->UpgradesChanged();
    }
    void CheatSeenAllRounds() {
        CurrentPlayer().debugSeenAllRounds ^= true;
        // Sorted after the flip, so that the menu is arranged with the new value.
        QuorbMenu::instance->SortQuorbs();
    }
    void CheatAddCash() { Bridge().AddCash(1'000'000, simulation::CashSource::Normal); }
    // The two amounts have different types, and the conditional turns the 10'000 into a float.
    void CheatAddXp() { Bridge().CheatAddXp(IsShiftHeld() ? 1e12f : 10'000); }
    void CheatAddVezadoMoney() { CurrentPlayer().GainVezadoMoney(100, "Debug"); }
    void CheatResetAbilities() { Bridge().ResetAbilityCooldowns(false); }
    void CheatTurnOffCooldowns() { Bridge().ToggleInstantCooldown(); }
    // Shift is read at the moment of the click and handed on as the argument, as in the three
    // methods below.
    void CheatAddDevedoTemplePrimary() { Bridge().CheatAddDevedoTemplePrimary(IsShiftHeld()); }
    void CheatAddDevedoTempleMilitary() { Bridge().CheatAddDevedoTempleMilitary(IsShiftHeld()); }
    void CheatAddDevedoTempleMagic() { Bridge().CheatAddDevedoTempleMagic(IsShiftHeld()); }
    void CheatAddDevedoTempleSupport() { Bridge().CheatAddDevedoTempleSupport(IsShiftHeld()); }
    void CheatResetDevedoTemple() { Bridge().CheatResetDevedoTemple(); }

    void CheatToggleTowerDetails() { InGame::instance->showTowerDetails ^= true; }
    void CheatToggleDebug() { Bridge().ToggleDebug(); }
    void CheatTogglePerformanceStatView() { Bridge().TogglePerformanceDebug(); }
    void CheatToggleFPS() { InGame::instance->fpsCounter ^= true; }
    void CheatTargetCursor() { Bridge().ShowHideCursorTarget(); }
    void DebugPauseWeapons() { Bridge().ToggleWeapons(); }
    void DebugPauseResume() { TimeManager::gamePaused ^= true; }
    // Lifts the pause and raises debugStep together, unlike DebugPauseResume, which touches the
    // pause alone.
    void DebugStepGame() {
        TimeManager::gamePaused = false;
        TimeManager::debugStep = true;
    }

    // These two write into the log.
    void OutputQuorbDetails() {
        // One walk fills two texts, so the log first has the current definitions and then the base
        // ones: for units A and B the order is A, B, Root A, Root B.
        std::string now, roots;
        for (const bridge::QuorbToSimulation& unit : Bridge().GetAllQuorbs()) {
            const std::string_view name = unit.Def->name;
            now += fmt::format("----{}----\n{}\n", name, ToJson(*unit.Def));
            roots += fmt::format("----Root {}----\n{}\n", name, ToJson(*unit.GetBaseModel()));
        }
        util::LogInformation(now + roots);
    }
    // Gathers the shots into one log entry, with the short form in place of the full JSON that the
    // quorbs get.
    void OutputProjectileDetails() {
        std::string text;
        for (const bridge::ProjectileToSimulation& shot : Bridge().GetAllProjectiles()) {
            text += fmt::format("----{}----\n{}\n", shot.Def->name.View(), CutDownProjectileModel(*shot.Def));
        }
        util::LogInformation(text);
    }

    // During a round, the file that LoadState reads has only the state at its start. The text beside it has all, for
    // people to read.
    void SaveState() {
        OpenStateFile().SetContentAndSave(
            std::make_shared<player::MapSaveDataModel>(Bridge().GetSaveData(Bridge().GetCurrentRound())));
        const std::string textPath = Context().paths.folders.data + "/save.txt";
        std::ofstream text(textPath);
        Bridge().WriteSaveState(text);
        // The flush pushes out what is still buffered, so that a failed write shows in the
        // stream's state. A file that could not be opened is reported here as well, since the
        // stream has been in a failed state from the start.
        if (!text.flush()) util::LogError(textPath + " could not be written");
    }
    void LoadState() {
        // The File is a temporary that is gone after this line. The copied pointer keeps the
        // content alive until ExeRestart has used it.
        const auto state = OpenStateFile().Content;
        // A state of another map is passed over without a message, like a missing one, because it
        // would not fit the running match.
        if (!state || state->mapName != Context().choice.selectedMap) return;
        try {
            Bridge().ExeRestart(state.get());
        } catch (const bridge::SaveError& error) { util::LogError(error.what()); }
    }

    Weak<Object> debugButtons, frameRate;
};
DEFINE_COMPONENT(Cheats) {
    FIELDS(debugButtons, frameRate);
    ACTION(CheatUnlockUpgrades);
    ACTION(CheatSeenAllRounds);
    ACTION(CheatAddCash);
    ACTION(CheatAddXp);
    ACTION(CheatAddVezadoMoney);
    ACTION(CheatResetAbilities);
    ACTION(CheatTurnOffCooldowns);
    ACTION(CheatAddDevedoTemplePrimary);
    ACTION(CheatAddDevedoTempleMilitary);
    ACTION(CheatAddDevedoTempleMagic);
    ACTION(CheatAddDevedoTempleSupport);
    ACTION(CheatResetDevedoTemple);
    ACTION(CheatToggleTowerDetails);
    ACTION(CheatToggleDebug);
    ACTION(CheatTogglePerformanceStatView);
    ACTION(CheatToggleFPS);
    ACTION(CheatTargetCursor);
    ACTION(DebugPauseWeapons);
    ACTION(DebugPauseResume);
    ACTION(DebugStepGame);
    ACTION(OutputQuorbDetails);
    ACTION(OutputProjectileDetails);
    ACTION(SaveState);
    ACTION(LoadState);
}

// Asks the simulation in each frame, so the label is right whoever switched the debugging. It
// needs a Label on its own object.
class DebugTextToggle final : public Component {
public:
    COMPONENT(DebugTextToggle, Component)

private:
    void Update() override {
        GetObject().Require<Label>().SetText(fmt::format("Debug:{}", Bridge().DebugEnabled() ? "On" : "Off"));
    }
};
DEFINE_COMPONENT(DebugTextToggle) {}

// Shows on its label how long the match's camera took to fill the draw list.
class DebugCameraIntervalTimer final : public Component {
public:
    COMPONENT(DebugCameraIntervalTimer, Component)
    float GetIntervalAmount() const { return intervalAmount; }

private:
    void OnWake() override {
        // The scene camera is dereferenced at once, so CameraLookup must have it before this
        // component wakes.
        engine::Camera& camera = *display::CameraLookup::instance->Scene;
        Listen(camera.onBeforeRender, [this] { time = async::RealTime(); });
        // Subtracted as doubles and narrowed afterwards. A float clock that has run for hours
        // could no longer resolve fractions of a millisecond, but the small difference fits well.
        Listen(camera.onAfterRender, [this] { intervalAmount = static_cast<float>(async::RealTime() - time); });
    }
    void Update() override {
        // The interval is in seconds: 0.0042 is shown as "Camera: 4.20 ms".
        GetObject().Require<Label>().SetText(fmt::format("Camera: {:.2f} ms", GetIntervalAmount() * 1000));
    }

    // Stays 0 until the camera has rendered once, so the label can be written before that.
    float intervalAmount = 0;
    double time = 0;
};
DEFINE_COMPONENT(DebugCameraIntervalTimer) {}

}  // namespace
}  // namespace app
