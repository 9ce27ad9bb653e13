#pragma once

/// The game's time, in seconds. It goes on by a step a frame, which a test may choose.
namespace Time {

float Delta();  // scaled: stands still at scale 0
float Now();    // the sum of the steps since the start
float UnscaledDelta();
double Unscaled();
int Frame();

float Scale();
void SetScale(float scale);

/// Called by the frame alone.
void Advance(double seconds);
/// For a battle that must come out the same again: late in the day, single precision rounds otherwise.
void SetNow(float now);

}  // namespace Time

/// The device's time: seconds since 1970, UTC. A test may set it, and it runs on from there.
namespace Clock {

double Now();
void Set(double now);
/// Sets it, and lets it stand still.
void Stop(double now);
void UseDevice();

}  // namespace Clock
