/*
 * Reports when towers and units appear and end, and when they enter or leave a range. The viewer
 * collects creations in a sampler and remembers what it has reported. The zone passes its own
 * methods to the viewer as enter and exit, and sorts the reported objects into an inside and an
 * outside list. Both know an object by pool place and id and test it on its row in Places. Watch
 * must run before the first step, as it sets the table, the delegates and the transform.
 */
#include "simulation/space/Zoned.h"

#include "simulation/match/Simulation.h"
#include "simulation/objects/MatchState.h"
#include "simulation/towers/Tower.h"
#include "simulation/units/Quorb.h"

namespace simulation {

// ---- seeing ---------------------------------------------------------------------------------------------------------

template <class T>
void Viewer<T>::Watch(ViewFilter filter, Enter enter, Exit exit) {
    filter_ = std::move(filter);
    enter_ = std::move(enter);
    exit_ = std::move(exit);
    places_ = &Factory().template GetPlaces<T>();
    Factory().template SampleCreatedAll<T>(sampler_);
}

// Who has ended leaves before anybody new comes: a reused object must not lose again what it was just given.
template <class T>
void Viewer<T>::Process(int) {
    for (int i = 0; i < viewing_.Count();) {
        const IdObjectMap seen = viewing_[i];
        if (IsAlive(seen)) {
            ++i;
            continue;
        }
        // Removed before the callback: if that ends this viewer, OnDestroy reports what is still
        // listed, and this one would be told twice.
        viewing_.RemoveAt(i);
        exit_(Handle<T>(At(seen), seen.id));
        if (this->IsDestroyed()) return;
    }

    if (sampler_.IsEmpty()) return;
    // Callbacks may create objects and so fill the sampler again, hence the loop runs over a copy.
    const ScratchList<Handle<RootObject>> fresh;
    fresh->Set(sampler_);
    sampler_.Clear();  // what is made from here on is seen next time
    for (const Handle<RootObject>& created : *fresh) {
        T* object = static_cast<T*>(created.Get());
        // Null means that it ended before it was reported, so it gets neither enter nor exit.
        if (!object || (filter_ && !filter_(*object))) continue;
        // PlaceOf also starts the row that IsAlive reads. Listing comes before the enter, so the
        // exit is owed even if the callback ends this viewer.
        viewing_.Add({Factory().template GetPlaces<T>().PlaceOf(*object), object->Id});
        enter_(*object);
        if (this->IsDestroyed()) return;
    }
}

template <class T>
void Viewer<T>::OnDestroy() {
    Factory().template EndSampleCreated<T>(sampler_);
    for (int i = 0; i < viewing_.Count(); ++i) exit_(Handle<T>(At(viewing_[i]), viewing_[i].id));
}

// ---- being near -----------------------------------------------------------------------------------------------------

template <class T>
void Zoned<T>::Watch(GetRangeDelegate getRange, Enter enter, Exit exit, ViewFilter filter) {
    getRange_ = std::move(getRange);
    zoneEnter_ = std::move(enter);
    zoneExit_ = std::move(exit);
    transform_ = this->entity->GetTransformBehavior();
    range_ = getRange_();
    Viewer<T>::Watch(std::move(filter), Bind<&Zoned::BehaviorCreted>(this), Bind<&Zoned::BehaviorDestroid>(this));
}

template <class T>
void Zoned<T>::State(MatchState& state) {
    for (const IdObjectMap seen : inZone_) state.Add("inside", seen.id);
}

template <class T>
bool Zoned<T>::IsInside(IdObjectMap seen) const {
    const Places::Row& at = (*this->places_)[seen.place];
    // Squares are compared to avoid a root: at range 5, offsets of 3 and 4 give 25 <= 25, so the
    // edge is inside. A row still at NaN fails the test and counts as outside.
    return Vector2{at.x, at.y}.DistanceSquared(transform_->Position().ToVector2()) <= range_ * range_;
}

template <class T>
void Zoned<T>::BehaviorCreted(T& object) {
    range_ = getRange_();
    const IdObjectMap seen{object.PoolPlace(), object.Id};
    // The viewer has reported it, but the zone's enter waits in the outside list until it comes
    // into range.
    if (!IsInside(seen)) return outZone_.Add(seen);
    inZone_.Add(seen);
    zoneEnter_(object);
}

template <class T>
void Zoned<T>::BehaviorDestroid(Handle<T> object) {
    // Equality compares ids alone, so the place can be a filler. One that ends while outside is
    // dropped without an exit, since none is owed.
    const IdObjectMap seen{0, object.Id()};
    if (inZone_.Remove(seen)) zoneExit_(object);
    else outZone_.Remove(seen);
}

template <class T>
void Zoned<T>::Process(int) {
    range_ = getRange_();
    // The viewer tells of those that have died, so they are skipped here.
    for (int i = 0; i < inZone_.Count();) {
        const IdObjectMap seen = inZone_[i];
        if (IsInside(seen) || !this->IsAlive(seen)) {
            ++i;
            continue;
        }
        // Both lists are settled before the callback, which may call Run or end the zone; the exit
        // is then not told again.
        inZone_.RemoveAt(i);
        outZone_.Add(seen);
        zoneExit_(&this->At(seen));
        if (this->IsDestroyed()) return;
    }
    for (int i = 0; i < outZone_.Count();) {
        const IdObjectMap seen = outZone_[i];
        if (!IsInside(seen) || !this->IsAlive(seen)) {
            ++i;
            continue;
        }
        outZone_.RemoveAt(i);
        inZone_.Add(seen);
        zoneEnter_(this->At(seen));
        if (this->IsDestroyed()) return;
    }
}

// ---- of towers and units --------------------------------------------------------------------------------------------

template class Viewer<Tower>;
// The bodies above are not in the header, so another T needs its own lines here and there.
template class Viewer<Quorb>;
template class Zoned<Tower>;
template class Zoned<Quorb>;

template <>
SIMULATION_CLASS(Viewer<Tower>)
template <>
SIMULATION_CLASS(Viewer<Quorb>)
template <>
SIMULATION_CLASS(Zoned<Tower>)
template <>
SIMULATION_CLASS(Zoned<Quorb>)

}  // namespace simulation
