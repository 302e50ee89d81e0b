/*
 * Runs the steps of a match's objects. Join gives an object a place and queues it in waiting_. Run
 * turns the queued places into mayRun_ bytes, then walks those bytes in groups of eight and calls
 * the process of each place whose byte is set. Compact blanks the places of destroyed objects, and
 * CloseGaps renumbers the rest, at once or when the pass is over.
 */
#include "simulation/objects/ProcessList.h"

#include <cstring>

namespace simulation {

void ProcessList::Join(RootObject& object) {
    const auto process = object.Class().Does().process;
    const bool hasExtras = object.HasExtraSteps();
    if (!process && !hasExtras && object.processPlace_ < 0) return;
    if (object.processPlace_ < 0) {
        object.processPlace_ = Count();
        places_.push_back({&object, process});
        // Run loads whole groups of eight, so the bytes grow by 64 at a time: the 65th place takes
        // them from 64 to 128.
        if (mayRun_.size() < places_.size()) mayRun_.resize(mayRun_.size() + 64);
    }
    Place& place = places_[object.processPlace_];
    // RunExtraSteps calls the class's own process first, so replacing it here loses nothing.
    place.process = hasExtras ? [](RootObject& o, int elapsed) { o.RunExtraSteps(elapsed); } : process;
    // An object that already had a place also sits out the rest of a pass that is under way.
    mayRun_[object.processPlace_] = 0;
    waiting_.push_back(object.processPlace_);
}

void ProcessList::Update(RootObject& object) {
    if (object.processPlace_ < 0) return;
    std::uint8_t& mayRun = mayRun_[object.processPlace_];
    // Stopping works even in the middle of a pass. An object that resumes and isn't waiting can
    // still run in this pass if its place lies ahead.
    if (!object.MayRun()) {
        mayRun = 0;
        return;
    }
    for (const int place : waiting_)
        if (place == object.processPlace_) return;
    mayRun = places_[object.processPlace_].process != nullptr;
}

void ProcessList::Run(int elapsed) {
    for (const int place : waiting_) {
        const Place& waited = places_[place];
        // Asked again here because the object may have been paused, destroyed or taken out since
        // it was queued.
        mayRun_[place] = waited.object && waited.process && waited.object->MayRun();
    }
    waiting_.clear();

    isRunning_ = true;
    const std::size_t count = places_.size();
    for (std::size_t first = 0; first < count; first += 8) {
        std::uint64_t any;
        std::memcpy(&any, &mayRun_[first], 8);
        if (!any) continue;
        // Most steps are short, and would spend their time waiting for their object.
        for (std::size_t i = first + 16; i < first + 24 && i < count; ++i) {
            const char* ahead = reinterpret_cast<const char*>(mayRun_[i] ? places_[i].object : nullptr);
            __builtin_prefetch(ahead ? ahead : reinterpret_cast<const char*>(this));
            __builtin_prefetch(ahead ? ahead + 64 : reinterpret_cast<const char*>(this));
        }
        for (std::size_t i = first; i < first + 8 && i < count; ++i) {
            // The byte is read again right before the call, since an earlier step of the same
            // group may have cleared it. The place is looked up by index because a step that makes
            // an object join can move places_.
            if (mayRun_[i]) places_[i].process(*places_[i].object, elapsed);
        }
    }
    isRunning_ = false;
    if (hasGaps_) CloseGaps();
}

void ProcessList::Compact() {
    for (int i = 0; i < Count(); ++i) {
        RootObject* object = places_[i].object;
        if (!object || !object->isDestroyed_) continue;
        // With no place of its own, the object gets a new one at the end when it next joins.
        object->processPlace_ = -1;
        places_[i].object = nullptr;
        mayRun_[i] = 0;
        hasGaps_ = true;
    }
    if (!isRunning_ && hasGaps_) CloseGaps();
}

void ProcessList::CloseGaps() {
    // Maps old places to new ones, -1 for those gone. With A, a gap and B, moved is {0, -1, 1},
    // and a waiting 2 becomes 1.
    std::vector<int> moved(places_.size(), -1);
    int kept = 0;
    for (int i = 0; i < Count(); ++i) {
        if (!places_[i].object) continue;
        places_[kept] = places_[i];
        mayRun_[kept] = mayRun_[i];
        places_[kept].object->processPlace_ = kept;
        moved[i] = kept++;
    }
    std::fill(mayRun_.begin() + kept, mayRun_.end(), std::uint8_t(0));
    places_.resize(kept);
    std::size_t waits = 0;
    for (const int place : waiting_)
        if (moved[place] >= 0) waiting_[waits++] = moved[place];
    waiting_.resize(waits);
    hasGaps_ = false;
}

}  // namespace simulation
