#pragma once

class Object;

/// What a battle moves by steps is seen on its way between two of them. Between frames each object stands where one sees it,
/// during the steps where the last of them left it.
namespace Glide {

void Add(Object& object);
void Remove(Object& object);

// For the BattleClock alone.
void BeginSteps();
void BeginStep();
/// `share` of the way that the last step has taken them.
void Show(float share);

}  // namespace Glide
