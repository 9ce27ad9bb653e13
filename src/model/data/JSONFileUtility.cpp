/*
 * Stores a text as a plain file together with a zip archive, and gets it back out of such an
 * archive. Writing saves the file first and then packs everything in its folder; reading checks
 * the entry's size, unpacks it in memory and leaves a plain copy beside the archive. Failures of
 * the zip library become exceptions that name the archive.
 */
#include "model/data/JSONFileUtility.h"
#include "engine/base/Files.h"
#include <filesystem>
#include <zip.h>

namespace fs = std::filesystem;

namespace JSONFileUtility {

// As much as the records of several games.
static constexpr uint64_t MAX_SIZE = 512 << 20;

// The deleter is zip_discard, so an archive that is dropped early, by an exception for instance,
// leaves nothing written. Whoever wants the changes kept must call zip_close and then release the
// pointer.
static std::unique_ptr<zip_t, decltype(&zip_discard)> Open(const fs::path& path, int flags) {
    int code = 0;
    zip_t* archive = zip_open(path.c_str(), flags, &code);
    if (!archive) {
        zip_error_t error;
        zip_error_init_with_code(&error, code);
        std::string text = path.string() + ": " + zip_error_strerror(&error);
        zip_error_fini(&error);
        throw std::runtime_error(text);
    }
    return {archive, zip_discard};
}

static void PackFolder(const fs::path& folder, const fs::path& target) {
    auto archive = Open(target, ZIP_CREATE | ZIP_TRUNCATE);
    auto check = [&](bool done) {
        if (!done)
            throw std::runtime_error(target.string() + ": " + zip_strerror(archive.get()));
    };
    for (auto& entry : fs::recursive_directory_iterator(folder)) {
        if (!entry.is_regular_file())
            continue;
        // The library reads the file only when the archive is closed, so the files must stay in
        // place until then.
        zip_source_t* source = zip_source_file(archive.get(), entry.path().c_str(), 0, -1);
        check(source);
        zip_int64_t added = zip_file_add(archive.get(), entry.path().lexically_relative(folder).generic_string().c_str(), source,
                                         ZIP_FL_ENC_UTF_8);
        // A successful zip_file_add takes over the source; after a failure it still belongs to the
        // caller and must be freed here.
        if (added < 0)
            zip_source_free(source);
        check(added >= 0);
        check(!zip_set_file_compression(archive.get(), zip_uint64_t(added), ZIP_CM_DEFLATE, 9));
    }
    check(!zip_close(archive.get()));
    // zip_close has already freed the archive, so the deleter mustn't run on it. If closing fails,
    // the exception skips this line and the deleter discards the archive.
    archive.release();
}

void WriteText(std::string_view text, const std::string& filePath, const std::string& fileName) {
    fs::path folder = fs::absolute(filePath).lexically_normal(), file = folder / fileName;
    // A trailing slash leaves an empty last part, and the parent of "/out/data/" would be
    // "/out/data" itself. Without the slash it is "/out", so the archive lies outside the folder
    // being packed.
    if (!folder.has_filename())
        folder = folder.parent_path();
    WriteFile(file, text);
    PackFolder(folder, folder.parent_path() / (fileName + ".zip"));
}

std::string ReadText(const std::string& filePath, const std::string& fileName) {
    fs::path source = fs::path(filePath) / (fileName + ".zip");
    auto archive = Open(source, ZIP_RDONLY);
    zip_stat_t about;
    if (zip_stat(archive.get(), fileName.c_str(), 0, &about) || !(about.valid & ZIP_STAT_SIZE))
        throw std::runtime_error(source.string() + " holds no " + fileName);
    if (about.size > MAX_SIZE)
        throw std::runtime_error(source.string() + ": " + fileName + " is too large");
    std::string text(about.size, '\0');
    std::unique_ptr<zip_file_t, decltype(&zip_fclose)> entry(zip_fopen(archive.get(), fileName.c_str(), 0), zip_fclose);
    // A short read or an error, which is -1, differs from the expected size, so a partial text
    // never reaches the file written below.
    if (!entry || zip_fread(entry.get(), text.data(), text.size()) != zip_int64_t(text.size()))
        throw std::runtime_error(source.string() + ": can't unpack " + fileName);
    WriteFile(fs::path(filePath) / fileName, text);
    return text;
}

}  // namespace JSONFileUtility
