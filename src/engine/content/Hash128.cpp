/*
 * Makes 128-bit hashes of texts and files with OpenSSL's SHA-256 and turns them into hexadecimal
 * text and back. Of and OfFile both feed a Digest, so the same bytes give the same hash either
 * way.
 */
#include "engine/content/Hash128.h"
#include "engine/content/ContentError.h"
#include <charconv>
#include <cstdio>
#include <fstream>
#include <memory>
#include <openssl/evp.h>
#include <vector>

std::string Hash128::ToText() const {
    // 32 digits and the closing zero. Each half is padded with zeros, so High = 1 still takes 16
    // digits and Parse can split in the middle.
    char text[33];
    std::snprintf(text, sizeof text, "%016llx%016llx", static_cast<unsigned long long>(High),
                  static_cast<unsigned long long>(Low));
    return text;
}

bool Hash128::Parse(std::string_view text, Hash128& hash) {
    if (text.size() != 32 || text.find_first_not_of("0123456789abcdef") != std::string_view::npos)
        return false;
    std::from_chars(text.data(), text.data() + 16, hash.High, 16);
    std::from_chars(text.data() + 16, text.data() + 32, hash.Low, 16);
    return true;
}

struct Digest {
    Digest() { EVP_DigestInit_ex(context.get(), EVP_sha256(), nullptr); }
    void Add(const void* bytes, size_t size) { EVP_DigestUpdate(context.get(), bytes, size); }
    Hash128 End() {
        uint8_t all[EVP_MAX_MD_SIZE];
        EVP_DigestFinal_ex(context.get(), all, nullptr);
        Hash128 hash;
        // The first byte ends up highest: bytes 01, 02 and so on give High = 0x0102..., so ToText
        // shows the digest's first 32 digits.
        for (int i = 0; i < 8; i++) {
            hash.High = hash.High << 8 | all[i];
            hash.Low = hash.Low << 8 | all[i + 8];
        }
        return hash;
    }
    std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context{EVP_MD_CTX_new(), EVP_MD_CTX_free};
};

Hash128 Hash128::Of(std::string_view bytes) {
    Digest digest;
    digest.Add(bytes.data(), bytes.size());
    return digest.End();
}

Hash128 Hash128::OfFile(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    if (!in)
        throw ContentError(file.string() + ": can't be read");
    Digest digest;
    std::vector<char> part(1 << 16);
    // The last read is usually short and sets the stream's fail state, so gcount decides: 100000
    // bytes come as 65536, 34464 and then 0.
    while (in.read(part.data(), std::streamsize(part.size())), in.gcount() > 0)
        digest.Add(part.data(), size_t(in.gcount()));
    return digest.End();
}
