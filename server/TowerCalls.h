#pragma once

class Caller;

/// With each date the mirror tower begins anew: nobody has won there or been wounded, but how far he ever came stays. It also
/// gets whatever floors it lacks.
void RenewTower(Caller& player, bool isForced = false);
