#pragma once

/// Makes the canvas's elements known to templates. Calling it again does nothing.
void RegisterWidgets();
