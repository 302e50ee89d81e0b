#pragma once

// How a class states its members, once, for whatever goes through them: definitions, components and JSON records each
// have an `f` of their own, whose Add takes the names as one text with commas and the members in the same order.
#define FIELDS(...) f.Add(#__VA_ARGS__, {__VA_ARGS__})
