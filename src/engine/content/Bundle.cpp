/*
 * Reads single assets out of a zip archive and packs a folder's files into one. The archive is
 * opened once and kept, and a lock around each read keeps threads from using its handle at the
 * same time. A file that can't be opened, or an entry that is missing, too large or incomplete,
 * ends in DamagedBundle.
 */
#include "engine/content/Bundle.h"
#include <zip.h>

namespace fs = std::filesystem;

static const zip_uint64_t LARGEST_ASSET = 256 << 20;

static zip_t* Open(const fs::path& file, int flags) {
    int code = 0;
    if (zip_t* zip = zip_open(file.c_str(), flags, &code))
        return zip;
    zip_error_t error;
    zip_error_init_with_code(&error, code);
    std::string message = zip_error_strerror(&error);
    zip_error_fini(&error);
    throw DamagedBundle(file.string() + ": " + message);
}

Bundle::Bundle(fs::path file)
    : _file(std::move(file))
    , _zip(Open(_file, ZIP_RDONLY)) {}

Bundle::~Bundle() { zip_discard(_zip); }

std::string Bundle::Read(const std::string& path) {
    std::lock_guard lock(_lock);
    auto fail = [&](const std::string& why) { throw DamagedBundle(_file.string() + ": " + path + ": " + why); };
    zip_stat_t status;
    if (zip_stat(_zip, path.c_str(), 0, &status) != 0)
        fail(zip_strerror(_zip));
    // The size is what the archive claims, so it is checked before a buffer of that size is made.
    if (status.size > LARGEST_ASSET)
        fail("is too large");
    zip_file_t* entry = zip_fopen(_zip, path.c_str(), 0);
    if (!entry)
        fail(zip_strerror(_zip));
    std::string bytes(status.size, '\0');
    zip_int64_t read = zip_fread(entry, bytes.data(), bytes.size());
    char more;
    bool whole = read == zip_int64_t(bytes.size()) && zip_fread(entry, &more, 1) == 0;  // the checksum is compared at the end
    zip_fclose(entry);
    if (!whole)
        fail("is damaged");
    return bytes;
}

void Bundle::Write(const fs::path& bundle, const fs::path& folder, const std::vector<std::string>& paths) {
    zip_t* zip = Open(bundle, ZIP_CREATE | ZIP_TRUNCATE);
    auto fail = [&] {
        // The text belongs to the archive, so it is copied before the archive is discarded.
        std::string message = bundle.string() + ": " + zip_strerror(zip);
        zip_discard(zip);
        throw ContentError(message);
    };
    for (const std::string& path : paths) {
        zip_source_t* source = zip_source_file(zip, (folder / path).c_str(), 0, -1);
        zip_int64_t entry = source ? zip_file_add(zip, path.c_str(), source, ZIP_FL_ENC_UTF_8) : -1;
        // A DOS date holds the day in the low five bits and the month above them, so 33 is 1
        // January of its first year, 1980. The files' own times would make the bytes differ.
        const zip_uint16_t FIRST_DAY = 1 << 5 | 1;
        const zip_uint32_t PLAIN_FILE = 0100644u << 16;
        if (entry < 0 || zip_file_set_dostime(zip, zip_uint64_t(entry), 0, FIRST_DAY, 0) != 0 ||
            zip_file_set_external_attributes(zip, zip_uint64_t(entry), 0, ZIP_OPSYS_UNIX, PLAIN_FILE) != 0)
            fail();
        if (path.ends_with(".sheet"))  // its pictures are compressed already
            zip_set_file_compression(zip, zip_uint64_t(entry), ZIP_CM_STORE, 0);
    }
    // Only here are the files read and compressed. After a failure the archive is still open, so
    // fail() has to discard it.
    if (zip_close(zip) != 0)
        fail();
}
