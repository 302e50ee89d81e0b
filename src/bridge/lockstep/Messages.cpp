/*
 * Turns messages into bytes and back: Signoff and Save by hand, in a fixed order of fields, the
 * others through the fields that Describe lists.
 */
#include "bridge/lockstep/Messages.h"

#include "coop/ObjectSerialiser.h"

namespace bridge {

using namespace coop;

void Join::Describe(Fields& f) { FIELDS(id, hero, selectedTowerSkins); }
void Generation::Describe(Fields& f) { FIELDS(number); }
void DeclarePause::Describe(Fields& f) { FIELDS(id, culpritId, start); }
void DeclareTimeScale::Describe(Fields& f) { FIELDS(id, scale); }

void Peer::Describe(Fields& f) {
    FIELDS(id, lastKnownStep, stepSignoff, updatedAt, inGame, autoPlay, paused, declaredTimeScale, timeScale);
}

Bytes Signoff::Encode() const {
    ByteWriter out;
    out.Byte(from);
    out.Int(currentStep);
    out.Int(signoffStep);
    out.Float(timeScale);
    return out.Take();
}

Signoff Signoff::Decode(ByteSpan bytes) {
    ByteReader in(bytes);
    // Braces evaluate from left to right, so the reads follow the order of Encode; parentheses
    // would not promise that.
    const Signoff signoff{in.Byte(), in.Int(), in.Int(), in.Float()};
    in.End();
    return signoff;
}

// An out-of-sync notice has the same layout: step -1, then a hash of 0, which CheckSave does not
// look at.
Bytes Save::Encode() const {
    ByteWriter out;
    out.Int(step);
    out.Double(hash);
    return out.Take();
}

Save Save::Decode(ByteSpan bytes) {
    ByteReader in(bytes);
    const Save save{in.Int(), in.Double()};
    in.End();
    return save;
}

}  // namespace bridge
