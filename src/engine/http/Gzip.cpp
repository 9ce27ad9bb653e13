/*
 * Packs and unpacks gzip in memory with zlib, and reads a header's comment without unpacking the
 * rest. Pack works in one call on a buffer sized beforehand, while Unpack goes part by part, as it
 * doesn't know the size. Unpack and CommentOf share Inflater, which frees zlib's state even when
 * an exception is thrown.
 */
#include "engine/http/Gzip.h"
#include <algorithm>
#include <stdexcept>
#include <zlib.h>

namespace Gzip {

static constexpr int GZIP_FORMAT = 15 + 16;  // the largest window, and zlib's flag for gzip
static constexpr int UNKNOWN_SYSTEM = 255;
static constexpr size_t LONGEST_COMMENT = 100;

// It only points at the packed bytes, so they must outlive it.
struct Inflater : z_stream {
    explicit Inflater(std::string_view packed)
        : z_stream{} {
        next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
        avail_in = uInt(packed.size());
        if (inflateInit2(this, GZIP_FORMAT) != Z_OK)
            throw std::runtime_error("gzip: no memory");
    }
    // A copy would free the same zlib state twice.
    Inflater(const Inflater&) = delete;
    ~Inflater() { inflateEnd(this); }
};

std::string Pack(std::string_view bytes, std::string comment) {
    z_stream stream{};
    if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, GZIP_FORMAT, 8, Z_DEFAULT_STRATEGY) != Z_OK)
        throw std::runtime_error("gzip: no memory");
    gz_header header{.os = UNKNOWN_SYSTEM, .comment = reinterpret_cast<Bytef*>(comment.data())};
    if (!comment.empty())
        deflateSetHeader(&stream, &header);
    // Asked after the header is set, because the bound counts the comment too. With that much room
    // a single deflate finishes.
    std::string packed(deflateBound(&stream, bytes.size()), '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
    stream.avail_in = uInt(bytes.size());
    stream.next_out = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_out = uInt(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    return packed;
}

std::string Unpack(std::string_view packed, size_t most) {
    Inflater stream(packed);
    std::string bytes;
    char part[16 << 10];
    int result = Z_OK;
    // Input that is empty or cut off leaves inflate without progress; its result is then neither
    // of the two accepted ones, and that throws.
    while (result != Z_STREAM_END || stream.avail_in > 0) {
        if (result == Z_STREAM_END)
            inflateReset(&stream);  // a gzip may have several members
        stream.next_out = reinterpret_cast<Bytef*>(part);
        stream.avail_out = sizeof part;
        result = inflate(&stream, Z_NO_FLUSH);
        if (result != Z_OK && result != Z_STREAM_END)
            throw std::runtime_error("gzip: damaged, cut off or something else");
        bytes.append(part, sizeof part - stream.avail_out);
        // Checked after each part, so the text exceeds the limit by 16 KiB at most.
        if (bytes.size() > most)
            throw std::runtime_error("gzip: unpacks to more than " + std::to_string(most) + " bytes");
    }
    return bytes;
}

std::string CommentOf(std::string_view packed) {
    Inflater stream(packed);
    char comment[LONGEST_COMMENT + 1] = {}, nothing;
    gz_header header{.comment = reinterpret_cast<Bytef*>(comment), .comm_max = sizeof comment};
    inflateGetHeader(&stream, &header);
    stream.next_out = reinterpret_cast<Bytef*>(&nothing);
    inflate(&stream, Z_BLOCK);  // ends behind the header
    // zlib cuts a long comment without ending it, so a last byte other than 0 means too long: 100
    // characters pass, 101 give an empty text.
    return header.done == 1 && comment[LONGEST_COMMENT] == 0 ? comment : "";
}

}  // namespace Gzip
