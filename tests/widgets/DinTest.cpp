/*
 * Checks that a dense stream of similar sounds is thinned out and made quieter, while a different
 * sound or one after a pause is hardly touched.
 */
#include "widgets/sound/Din.h"

#include <gtest/gtest.h>

namespace widgets {
namespace {

TEST(Din, ARattleIsThinnedAndSoftenedWhileOtherSoundsAndLaterOnesAreNot) {
    Din din;
    int heard = 0;
    float power = 0;
    for (int frame = 0; frame < 600; ++frame) {
        for (const char* clip : {"Sounds/Pop1", "Sounds/Pop2", "Sounds/Pop3"}) {
            // Admit answers with a volume share, or with nothing when the sound is to be dropped,
            // which counts as 0 here.
            const float share = din.Admit(clip, frame / 60.0).value_or(0);
            heard += share > 0;
            // Loudness adds up as the square of the share, so this measures the whole rattle and
            // not the number of sounds.
            power += share * share;
        }
    }
    EXPECT_NEAR(heard, 105, 15);  // of 1,800 in ten seconds
    EXPECT_LT(power, 30);
    EXPECT_EQ(din.Admit("Sounds/PopDeep1", 10), 1);
    EXPECT_GT(din.Admit("Sounds/Pop1", 15), 0.98f);
}

}  // namespace
}  // namespace widgets
