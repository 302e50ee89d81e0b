/*
 * Tracks an object that lives on and one that does not, then checks what the tracker still finds
 * and what its reports write to the log.
 */
#include "async/GarbageTracker.h"

#include <gtest/gtest.h>

#include "util/CapturedLog.h"

namespace async {
namespace {

TEST(GarbageTrackerTest, TellsWhatIsStillThere) {
    const util::CapturedLog log;
    GarbageTracker tracker;
    const Living kept;
    tracker.Track("Keep", kept, "ExpectToKeep_0");
    tracker.Track(kept, "again");
    // The temporary dies at the end of this statement, so its entry is already dead when the
    // checks run.
    tracker.Track("NotKeep", Living(), "ExpectNotToKeep_0");

    EXPECT_EQ(tracker.GetAlive("Keep").size(), 1u);
    EXPECT_TRUE(tracker.GetAlive("NotKeep").empty());
    tracker.ReportDestroyed(true);
    tracker.ReportDuplicateEntries(false);
    tracker.ReportAlive("Unknown", false);
    for (const char* line : {"NotKeep - ExpectNotToKeep_0 alive: False", "Total destroyed: 1",
                             "Total duplicates in all tracked: 2", "no entries for this key: Unknown"}) {
        EXPECT_EQ(log.CountOf(line), 1) << line;
    }
}

}  // namespace
}  // namespace async
