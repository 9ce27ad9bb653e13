/*
 * Makes the arena a test fixture, so that each test gets a battlefield of its own.
 */
#pragma once
#include "tests/combat/Arena.h"
#include "tests/Test.h"

/* Both bases have a Run, so the using-declaration settles which one a test means. */
struct BattleTest : testing::Test, Arena {
    using Arena::Arena;
    using Arena::Run;
};
