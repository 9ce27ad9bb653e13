#pragma once
#include "engine/canvas/Robot.h"
#include "tests/Test.h"
#include "ui/UIManager.h"

/// The product's own look and templates, an empty screen, and no service but those of the user interface. Bind what a test needs.
struct ScreenTest : testing::Test {
    ScreenTest();
    /// Ends the objects and the services while all members of a derived fixture are still there.
    void TearDown() override;

    /// Makes the UI manager with panels of these templates.
    UIManager* Make(std::vector<std::string> panels);
};
