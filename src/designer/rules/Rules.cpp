#include "designer/rules/Rules.h"

#include "designer/Report.h"

namespace designer {

void CheckAll(Session& session) {
    constexpr struct {
        int step;
        void (*check)(Session& session);
    } rules[] = {
#define RULE(step, name) {step, Check##name},
#include "designer/rules/Rules.inc"
#undef RULE
    };
    const std::vector<engine::xml::Fault>& faults = session.faults.refused.All();
    int step = 1;
    for (const auto& rule : rules) {
        // A step begins only when the one before has found nothing: much would only follow from that. But step 2 may
        // tell why an upgrade finds nothing to change.
        const bool mayBegin = rule.step == 2 ? std::ranges::all_of(faults, MayFollow) : faults.empty();
        if (rule.step > step && !mayBegin) return;
        step = rule.step;
        rule.check(session);
    }
}

}  // namespace designer
