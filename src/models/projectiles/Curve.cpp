/*
 * Reads values off a row of equally spaced samples, joined by straight lines. The curve needs at
 * least one sample, since Evaluate reads the ends without checking the length.
 */
#include "models/projectiles/Curve.h"

#include "models/core/Describe.h"
#include "util/Numbers.h"

namespace models {

DEFINE_MODEL(Curve, "Assets.Scripts.Simulation.Towers.Projectiles.Behaviors") {
    FIELDS(samples);
    f.RequiresLength({samples}, 1);
}

Ref<Curve> Curve::Over(const Array<float>& samples) {
    return MakeRecord<Curve>([&](Curve& curve) { curve.samples = samples; });
}

float Curve::Evaluate(float t) const {
    if (t <= 0) return samples[0];
    if (t >= 1) return samples[samples.Length() - 1];
    // With samples 0, 10, 40 and t = 0.75, place is 1.5 and below is 1, which gives 10 + 0.5 * (40
    // - 10) = 25. On a whole place both indices are the same and the sample itself comes back.
    const float place = static_cast<float>(samples.Length() - 1) * t;
    const int below = TruncToInt(place);
    return samples[below] + (place - static_cast<float>(below)) * (samples[CeilToInt(place)] - samples[below]);
}

}  // namespace models
