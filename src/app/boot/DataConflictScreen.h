#pragma once

#include <memory>
#include <optional>

#include "app/boot/AnimatedScene.h"
#include "app/game/Interruption.h"

namespace player {
class DataConflictException;
class DataConflictResolverImplementation;
}  // namespace player

namespace app {

// Shows this device's profile beside the cloud's, over whatever is on the screen, and goes when the player has chosen.
class DataConflictScreen final : public GenericAnimatedScene {
public:
    COMPONENT(DataConflictScreen, GenericAnimatedScene)
    static std::shared_ptr<player::DataConflictResolverImplementation> LoadDataConflictScene();

private:
    struct DataDisplay {
        Weak<Label> Time, Xp, Level, VezadoMoney;
        Weak<Image> XpBar;
        Weak<Object> figures;
        void Describe(engine::Fields& f);
        void ShowData(const player::ProfileModel* profile) const;
    };

    void OnWake() override;
    void OnNewConflict(const player::DataConflictException& conflict);
    void UseLocal();
    void UseRemote();
    Routine CloseAndUnloadDataConflictScene();

    std::shared_ptr<player::DataConflictResolverImplementation> Resolver;
    DataDisplay LocalDataDisplay, RemoteDataDisplay;
    Weak<Button> useRemote;
    Weak<Label> title, body;
    std::optional<Interruption> interruption;
};

}  // namespace app
