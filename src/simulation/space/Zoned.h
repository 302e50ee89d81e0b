#pragma once

#include "simulation/space/TransformBehavior.h"
#include "util/SizedList.h"

namespace simulation {

class Quorb;
class Tower;

// Sees every T of the match, which is a Tower or a Quorb: each at the first step after its creation, in the order of
// creation. For each one that it reported it also reports the end, once, at the first step after it or when the viewer
// itself ends. The handle is null then, if that life is over; whoever comes back in the same object is somebody new.
template <class T>
class Viewer : public RootBehavior {
public:
    SIMULATED(Viewer, RootBehavior)

    using Enter = Delegate<void(T&)>;
    using Exit = Delegate<void(Handle<T>)>;
    using ViewFilter = Delegate<bool(T&)>;  // asked once

    void Watch(ViewFilter filter, Enter enter, Exit exit);

    void Process(int elapsed);
    void OnDestroy();

protected:
    // By its place in the pool, so that a look at all of them goes through a few rows and no object.
    struct IdObjectMap {
        int place;
        int id;
        friend bool operator==(IdObjectMap a, IdObjectMap b) { return a.id == b.id; }
    };
    bool IsAlive(IdObjectMap seen) const { return (*places_)[seen.place].id == seen.id; }
    T& At(IdObjectMap seen) const { return static_cast<T&>(places_->Object(seen.place)); }

    const Places* places_ = nullptr;

private:
    SizedList<IdObjectMap> viewing_;
    SizedList<Handle<RootObject>> sampler_;  // not looked at yet
    ViewFilter filter_;
    Enter enter_;
    Exit exit_;
};

// Those that are within a range of the entity's transform, over x and y, tested in every tick: first who leaves, then
// who comes. What supports, auras and slowing fields are made of; see TransformBehavior::Zone.
template <class T>
class Zoned final : public Viewer<T> {
public:
    SIMULATED(Zoned, Viewer<T>)

    using Enter = typename Viewer<T>::Enter;
    using Exit = typename Viewer<T>::Exit;
    using ViewFilter = typename Viewer<T>::ViewFilter;
    using GetRangeDelegate = Delegate<float()>;

    void Watch(GetRangeDelegate getRange, Enter enter, Exit exit, ViewFilter filter);
    void SetRange(GetRangeDelegate getRange) { getRange_ = std::move(getRange); }  // from the next step on

    // Every live one that is inside.
    template <class Callback>
    void Run(Callback&& callback) {
        for (int i = 0, count = inZone_.Count(); i < Min(count, inZone_.Count()); ++i) {
            if (this->IsAlive(inZone_[i])) callback(this->At(inZone_[i]));
        }
    }
    bool IsInZone(const Vector3& position) const {
        return transform_->Position().DistanceSquared2(position) <= range_ * range_;
    }

    void Process(int elapsed);
    void State(MatchState& state);

private:
    using IdObjectMap = typename Viewer<T>::IdObjectMap;
    bool IsInside(IdObjectMap seen) const;
    void BehaviorCreted(T& object);
    void BehaviorDestroid(Handle<T> object);

    float range_ = 0;
    TransformBehavior* transform_ = nullptr;
    GetRangeDelegate getRange_;
    SizedList<IdObjectMap> inZone_, outZone_;
    Enter zoneEnter_;
    Exit zoneExit_;
};

template <>
SimClass Viewer<Tower>::info;
template <>
SimClass Viewer<Quorb>::info;
template <>
SimClass Zoned<Tower>::info;
template <>
SimClass Zoned<Quorb>::info;
extern template class Viewer<Tower>;
extern template class Viewer<Quorb>;
extern template class Zoned<Tower>;
extern template class Zoned<Quorb>;

template <class T>
Viewer<T>& RootBehavior::View(Delegate<void(T&)> enter, Delegate<void(Handle<T>)> exit) {
    auto& viewer = entity->AddBehavior<Viewer<T>>();
    viewer.Watch(nullptr, std::move(enter), std::move(exit));
    return viewer;
}

template <class T>
Zoned<T>& TransformBehavior::Zone(Delegate<float()> getRange, Delegate<void(T&)> enter, Delegate<void(Handle<T>)> exit,
                                  Delegate<bool(T&)> filter) {
    auto& zone = entity->AddBehavior<Zoned<T>>();
    zone.Watch(std::move(getRange), std::move(enter), std::move(exit), std::move(filter));
    return zone;
}

}  // namespace simulation
