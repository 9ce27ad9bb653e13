#pragma once

class Caller;

/// Gives him the slots that his account should have, and forgets departures that are still to come.
void MendExpeditions(Caller& player);
