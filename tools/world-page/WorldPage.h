#pragma once
#include <string>

class StaticDataManager;

/// The text of docs/world.md: who fights how, what it costs and what a battle gives, as the records have it.
std::string WorldPage(StaticDataManager& records);
