# Every scripted run is given a date, for festivals and collections bring popups and no test may depend on the day it
# runs on. This one is for those that want none of them.
plain_day=2026-12-26T16:00:00Z
