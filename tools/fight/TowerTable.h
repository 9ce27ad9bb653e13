#pragma once
#include "tools/fight/Fight.h"

/// How far guilds of several levels climb in the mirror tower within a day.
namespace TowerTable {

std::string Write(Fight& fight, int days);

}  // namespace TowerTable
