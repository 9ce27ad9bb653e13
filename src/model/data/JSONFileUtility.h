#pragma once
#include "engine/base/Json.h"

/// Records as a file in the shared JSON, with an archive beside it.
namespace JSONFileUtility {

/// Writes the file, and packs its whole folder into "<fileName>.zip" in the folder above.
void WriteText(std::string_view text, const std::string& filePath, const std::string& fileName);
/// Unpacks the file from the archive of that name, both in `filePath`.
std::string ReadText(const std::string& filePath, const std::string& fileName);

template <class T> void WriteJSONToFile(const T& obj, const std::string& filePath, const std::string& fileName) {
    WriteText(ToJson(obj), filePath, fileName);
}
template <class T> T ReadJSONFromFile(const std::string& filePath, const std::string& fileName = "GameData.json") {
    T made;
    ReadOwnJson(*typeOf<T>, &made, ReadText(filePath, fileName));
    return made;
}

}  // namespace JSONFileUtility
