#pragma once

struct UserAccount;

/// Puts an empty section where the server sent none: the rules and the screens rely on every one.
void FillMissingSections(UserAccount& account);
/// An expedition of a level that the records don't know gets the nearest that they do, or no screen could show any of them.
void BoundExpeditionLevels(UserAccount& account);
