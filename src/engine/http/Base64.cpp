/*
 * Turns bytes into base64 and back with OpenSSL's block functions. Decode first changes the URL
 * form into the standard one, so both take the same path.
 */
#include "engine/http/Base64.h"
#include <algorithm>
#include <openssl/evp.h>
#include <stdexcept>

static unsigned char* BytesOf(std::string& text) { return reinterpret_cast<unsigned char*>(text.data()); }

std::string Base64::Encode(std::string_view bytes) {
    // Three bytes become four digits, rounded up: 4 bytes need (4 + 2) / 3 * 4 = 8.
    std::string text((bytes.size() + 2) / 3 * 4, '\0');
    EVP_EncodeBlock(BytesOf(text), reinterpret_cast<const unsigned char*>(bytes.data()), int(bytes.size()));
    return text;
}

std::string Base64::EncodeForUrl(std::string_view bytes) {
    std::string text = Encode(bytes);
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    std::erase(text, '=');
    return text;
}

std::string Base64::Decode(std::string text) {
    std::ranges::replace(text, '-', '+');
    std::ranges::replace(text, '_', '/');
    size_t digits = text.find_last_not_of('=') + 1;
    text.resize((digits + 3) / 4 * 4, '=');
    std::string bytes(text.size() / 4 * 3, '\0');
    if (digits % 4 == 1 || EVP_DecodeBlock(BytesOf(bytes), BytesOf(text), int(text.size())) != int(bytes.size()))
        throw std::runtime_error("The text is no base64");
    // OpenSSL counts padding as zero bytes, so the length comes from the digits: "TQ==" has 2,
    // which make 2 * 3 / 4 = 1 byte.
    bytes.resize(digits * 3 / 4);
    return bytes;
}
