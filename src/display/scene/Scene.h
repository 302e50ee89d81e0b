#pragma once

#include <memory>

#include "display/scene/Crowds.h"
#include "display/scene/EffectAreaLimiter.h"
#include "display/scene/Factory.h"
#include "display/scene/MeshList.h"
#include "engine/draw/Color.h"

namespace bridge {
class VistaToSimulation;
}

namespace simulation {
class DisplayBehavior;
class TextDisplayNode;
struct ThrowawayEffect;
}  // namespace simulation

namespace display {

class Walkers;

// Shows the running match: one object for each of its nodes, its effects and texts, the ranges, and its sounds. Of the
// match it changes only what a node asks for a single frame.
//
// It needs the objects of content/ui/frame/World.xml, in any scene. The game has one for as long as it runs.
class Scene final : public async::Living {
public:
    Scene();  // throws std::runtime_error without those objects
    ~Scene() override;

    void Update();                                     // once a frame, after the ticks
    static void SetShaderColor(engine::Color colour);  // of the outline around what is highlighted

    // Towers stand upright, so most of one is drawn over other ground than its own. For a pixel on such a figure this
    // is where its foot is, in the match's units; else nothing.
    std::optional<Vector2> TowerFootAt(Vector2 pixel) const;

    Factory factory;
    EffectAreaLimiter limiter;
    bridge::VistaToSimulation* vistaToSimulation = nullptr;  // whoever sets it clears it before the match goes
    MeshList uiMeshes, coopUiMeshes, coopUiMeshesYours;

private:
    void PresentModel(simulation::DisplayBehavior& behavior);
    void PresentEffect(const simulation::ThrowawayEffect& effect);
    bool IsCrowded(Text family, Vector3 place) const;
    void PresentText(simulation::TextDisplayNode& node);
    void ExecuteAudioTasks();

    std::unique_ptr<Walkers> walkers_;
    Crowds crowds_;
};

}  // namespace display
