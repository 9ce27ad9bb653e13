#pragma once
#include <string>
#include <string_view>

/// What the game remembers on this device: whole numbers and texts by key, written at once. The file is readable by its owner
/// only, so tokens may lie here too: it is the protected store of a desktop that need have no key ring.
namespace Preferences {

/// `otherwise` for a key that is absent or holds a text.
int GetInt(std::string_view key, int otherwise = 0);
/// Empty for a key that is absent or holds a number.
std::string GetString(std::string_view key);
void SetInt(std::string_view key, int value);
void SetString(std::string_view key, std::string_view value);
bool Has(std::string_view key);
void Delete(std::string_view key);

/// Lets go of the file, which lies in Device::DataFolder(). The next call opens it again, or another one when the folder has
/// changed.
void Close();

}  // namespace Preferences
