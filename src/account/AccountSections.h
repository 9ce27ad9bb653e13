#pragma once

struct UserAccount;

/// Puts an empty section where the server sent none: the rules and the screens rely on every one.
void FillMissingSections(UserAccount& account);
