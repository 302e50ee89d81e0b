/*
 * Supplies the figures that air units fly and the units that fighters chase. A figure exists in
 * two forms that must agree: GetPath gives 360 points, kept after the first call, and
 * GetPathPosition gives the place for any t from 0 to 1, from which DrawnPattern lays out its
 * moving dots. The path around the screen centre draws nothing and looks for targets around the
 * flying body. A fighter's path is a single point: GetPath picks a unit, and the target methods
 * then work with that one until the next pick.
 */
#include "simulation/attacks/FlightPatterns.h"

#include "models/attacks/AirUnitPatternModels.h"
#include "simulation/attacks/AirMovements.h"
#include "simulation/behaviors/ParentTower.h"
#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/space/CollisionChecker.h"
#include "simulation/towers/TowerManager.h"
#include "simulation/units/Quorb.h"
#include "simulation/units/QuorbManager.h"
#include "util/Constants.h"
#include "util/Geometry.h"
#include "util/Numbers.h"

// Ways to fly that the player chooses among.
namespace simulation {

SIMULATION_CLASS(DrawnPattern)

void DrawnPattern::Process(int) {
    // The share of the way from each dot to the next, covered once a second. At 1 each image is
    // where its neighbour started, so the jump back does not show.
    t_ += kFixedUpdateTime;
    if (t_ >= 1) t_ -= 1;
    for (std::size_t i = 0; i < dotImgs_.size(); ++i) {
        const Vector3 from = dotImgs_[i].at, to = dotImgs_[(i + 1) % dotImgs_.size()].at;
        dotImgs_[i].image.MoveTo(from + (to - from) * t_);
    }
}

void DrawnPattern::Draw(Text image, int count) {
    // The places of a pattern count from the tower or from the middle of the map, and this adds
    // the right origin.
    const Vector2 centre = UseTowerPosition() ? attack->tower->Position().ToVector2() : Vector2{0, 0};
    // A negative count would become a huge size, so it is treated as no dots.
    dotImgs_.resize(count < 0 ? 0 : count);
    for (int i = 0; i < count; ++i) {
        // The share never reaches 1, which would put a second dot on the first: four dots stand at
        // 0, 0.25, 0.5 and 0.75.
        const Vector2 at = centre + GetPathPosition(static_cast<float>(i) / static_cast<float>(count));
        dotImgs_[i].at = {at.x, at.y, 10};
        dotImgs_[i].image.Show(Sim(), image, dotImgs_[i].at);
    }
}

void DrawnPattern::StopDraw() {
    for (Dot& dot : dotImgs_) dot.image.Hide();
    // Process moves whatever is in this list, so emptying it also stops the motion.
    dotImgs_.clear();
}

// ---- figures --------------------------------------------------------------------------------------------------------

class FigurePattern : public DrawnPattern {
public:
    SIMULATED(FigurePattern, DrawnPattern)

    // Its points, made when first asked for and kept, whatever becomes of its size.
    std::span<const Vector2> GetPath() override {
        if (path_.empty()) BuildPath();
        return path_;
    }
    void State(MatchState& state) {
        state.Add("path", path_);
        state.Add("t", t_);
    }

protected:
    // The place at a whole degree from 0 to 359, counted from the same origin as GetPathPosition.
    // The two must match, or the dots would show another way than the one flown.
    virtual Vector2 PointAt(int degree) = 0;

private:
    void BuildPath() {
        // Runs only while path_ is empty. Adding points later could move the storage and break the
        // spans that GetPath has handed out.
        for (int degree = 0; degree < 360; ++degree) path_.push_back(PointAt(degree));
    }
    std::vector<Vector2> path_;
};
SIMULATION_CLASS(FigurePattern)

class CirclePattern final : public FigurePattern {
public:
    RUNS(CirclePattern, FigurePattern, CirclePatternModel)

    float GetPathLength() override { return Math::CircleCircumference(Definition().radius); }
    Vector2 GetPathPosition(float t) override { return At(360 * t); }

protected:
    Vector2 PointAt(int degree) override { return At(static_cast<float>(degree)); }
    void StartDraw() override { Draw(Definition().display, Definition().displayCount); }

private:
    Vector2 At(float angle) const {
        // The negative angle keeps the start and the circle but flies it the other way: t = 0.25
        // gives -90 instead of 90.
        return Math::PointOnCircleCircumference(Definition().reverse ? -angle : angle, Definition().radius);
    }
};
SIMULATION_CLASS(CirclePattern)

// Around the middle of the map. A tower that gets it flies it at once.
class CenterElipsePattern final : public FigurePattern {
public:
    RUNS(CenterElipsePattern, FigurePattern, CenterElipsePatternModel)

    bool UseTowerPosition() override { return false; }
    float GetPathLength() override {
        const float width = Definition().widthRadius, height = Definition().heightRadius;
        // An approximation by a circle with the root mean square of both radii: 30 and 40 give a
        // radius of about 35.4. It is exact when both are equal.
        return Math::CircleCircumference(Math::Sqrt((width * width + height * height) * 0.5f));
    }
    Vector2 GetPathPosition(float t) override { return At(360 * t); }

    // Suppliers are chosen by comparing their name with the tower's target type, as
    // FighterMovement does.
    void OnAttatched() { attack->tower->SetTargetType(TargetType(GetName())); }

protected:
    Vector2 PointAt(int degree) override { return At(static_cast<float>(degree)); }
    void StartDraw() override { Draw(Definition().display, Definition().displayCount); }

private:
    Vector2 At(float angle) const {
        return Math::PointOnElipseCircumference(Definition().reverse ? -angle : angle, Definition().widthRadius,
                                                Definition().heightRadius);
    }
};
SIMULATION_CLASS(CenterElipsePattern)

// Two loops beside the tower.
class FigureEightPattern final : public FigurePattern {
public:
    // Both loops are full circles of the same radius, hence twice the circumference.
    RUNS(FigureEightPattern, FigurePattern, FigureEightPatternModel)

    float GetPathLength() override { return 2 * Math::CircleCircumference(Definition().radius); }
    Vector2 GetPathPosition(float t) override { return Turned(GetPathPos(t)); }

protected:
    Vector2 PointAt(int degree) override {
        return Turned(PointOnFigureEight(static_cast<float>(degree), Definition().radius));
    }
    void StartDraw() override { Draw(Definition().display, Definition().displayCount); }

private:
    // From the tower, where the loops meet.
    Vector2 GetPathPos(float t) const {
        const float radius = Definition().radius;
        // The first loop runs from 180 to 540 degrees, the second from -360 to -720. The opposite
        // senses let the way pass through the crossing without a sharp turn, and at t = 0.5 both
        // formulas give the tower.
        if (t < 0.5f) return Math::PointOnCircleCircumference(720 * t + 180, radius) + Vector2{radius, 0};
        return Math::PointOnCircleCircumference(-720 * t, radius) + Vector2{-radius, 0};
    }
    // Used for the points as well as for the dots, so both turn together.
    Vector2 Turned(Vector2 at) const { return Definition().rotated ? at.Perpendicular() : at; }
};
SIMULATION_CLASS(FigureEightPattern)

// Around the middle of the map, from point to point. Aims at what is near the flying body.
class PathMovementFromScreenCenterPattern final : public PathSupplier {
public:
    RUNS(PathMovementFromScreenCenterPattern, PathSupplier, PathMovementFromScreenCenterPatternModel)

    std::span<const Vector2> GetPath() override {
        if (path_.empty()) {
            for (int degree = 0; degree < 360; ++degree) {
                path_.push_back(Math::PointOnCircleCircumference(static_cast<float>(degree), Definition().radius));
            }
        }
        return path_;
    }
    bool CanHaveTarget() const override {
        bool found = false;
        // The assignment is meant: it keeps the result and, when true, ends the search.
        GetNear([&](const Target& target) { return found = target.IsValid(); });
        return found;
    }
    void GetTargets(TargetCallback callback) override { GetNear(callback); }

private:
    // Offers the units within the attack's range of the flying body, not of the tower, until the
    // callback returns true. Without a PathMovementFromScreenCenter there is nothing to measure
    // from, and no target is offered.
    void GetNear(TargetCallback callback) const {
        const auto* movement = attack->tower->entity->GetBehaviorInDependants<PathMovementFromScreenCenter>();
        if (!movement) return;
        const Vector3& at = movement->entity->GetTransformBehavior()->Position();
        for (Quorb& quorb :
             Sim().collisionChecker->GetInRange<Quorb>(at.x, at.y, attack->range, Constants::rozuRadius)) {
            if (callback(Target(&quorb))) return;
        }
    }
    std::vector<Vector2> path_;
};
SIMULATION_CLASS(PathMovementFromScreenCenterPattern)

// ---- fighters -------------------------------------------------------------------------------------------------------

// After the best unit of the map, as seen from the tower that the fighter belongs to.
class FighterPilotPattern : public PathSupplier {
public:
    SIMULATED(FighterPilotPattern, PathSupplier)

    std::span<const Vector2> GetPath() override {
        destination_ = GetPursuitDestination();
        // The span points at the member, so the next call overwrites what an earlier caller still
        // holds.
        return {&destination_, 1};
    }
    bool CanHaveTarget() const override {
        // Empty before the first GetPath, when no unit was found, or when the handle no longer
        // leads to one.
        const Quorb* quorb = pursuitTarget_.Get();
        return quorb && !quorb->Invulnerable() && attack->AcceptsTarget(*quorb);
    }
    void GetTargets(TargetCallback callback) override {
        Quorb* quorb = pursuitTarget_.Get();
        if (quorb && attack->FilterTarget(*quorb) && callback(Target(quorb))) return;
        // If the unit is missing, refused by the filter or not taken by the callback, the callback
        // still gets an empty target.
        callback(Target());
    }
    void State(MatchState& state) {
        state.Add("parentTower", parentTower_);
        state.Add("pursuitTarget", pursuitTarget_);
        state.Add("destination", destination_);
    }

protected:
    // Only stores the type. The chase changes at the next GetPath.
    void Pursue(const TargetType& type) { targetType_ = type; }

private:
    // Picks the unit afresh; without one it heads home.
    Vector2 GetPursuitDestination() {
        Tower& parent = ParentOfFighter();
        // The range is large enough for any map. Since the query starts at the parent, close means
        // close to that tower and not to the fighter.
        TargetQuery anywhere = QueryFrom(parent.Position(), 1e9f, targetType_);
        anywhere.filter = Bind<&FighterPilotPattern::IsQuorbValid>(this);
        pursuitTarget_ = Sim().quorbManager->GetTarget(anywhere);
        return (pursuitTarget_ ? pursuitTarget_->Position() : parent.Position()).ToVector2();
    }
    Tower& ParentOfFighter() {
        // Looked up when first needed and again whenever the handle is empty. A fighter without a
        // ParentTower, or whose parent is not found, counts as its own parent.
        if (!parentTower_) {
            const auto* tie = attack->tower->entity->GetBehavior<ParentTower>();
            parentTower_ = tie ? Sim().towerManager->GetTowerById(tie->parentTowerId) : nullptr;
        }
        return parentTower_ ? *parentTower_.Get() : *attack->tower;
    }
    // Holds until OnSwitchedTo of one of the patterns below sets its own type, which is all they
    // differ in.
    TargetType targetType_ = TargetType::first;
    Handle<Tower> parentTower_;
    Handle<Quorb> pursuitTarget_;
    Vector2 destination_{0, 0};
};
SIMULATION_CLASS(FighterPilotPattern)

#define FIGHTER_PATTERN(Self, type)                    \
    class Self final : public FighterPilotPattern {    \
    public:                                            \
        RUNS(Self, FighterPilotPattern, Self##Model)   \
        void OnSwitchedTo() override { Pursue(type); } \
    };                                                 \
    SIMULATION_CLASS(Self)

FIGHTER_PATTERN(FighterPilotPatternFirst, TargetType::first)
FIGHTER_PATTERN(FighterPilotPatternLast, TargetType::last)
FIGHTER_PATTERN(FighterPilotPatternClose, TargetType::close)
FIGHTER_PATTERN(FighterPilotPatternStrong, TargetType::strong)

}  // namespace simulation
