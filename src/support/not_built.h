#pragma once

// Stands before a member that is called already but has no real body yet, and answers neutrally until it gets one;
// or before a class of which that is true as a whole. `git grep` of the word lists what is missing.
#define NOT_BUILT
