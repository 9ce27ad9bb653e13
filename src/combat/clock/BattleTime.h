#pragma once

/// A battle's own time, in seconds, by which all that fights goes. It passes in steps of one length, so that a battle comes out
/// the same at every frame rate and speed; in slow motion in smaller ones. Only the BattleClock moves it.
namespace BattleTime {

constexpr float STEP = 1.f / 30;

float Now();
/// The length of this step, or of the last one.
float Delta();
/// How much of a whole step that is: what turns by some degrees a step turns by its share.
float Share();

/// For a new battle or phase. Time stands still until the fight begins, however long that takes.
void Restart();
void Begin();
bool HasBegun();
void Advance(float seconds);

}  // namespace BattleTime
