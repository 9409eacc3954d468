/*
 * Has OpenSSL compute the MD5 of a text in one call and writes each of its 16 bytes as two
 * hexadecimal digits.
 */
#include "Core/Basics/Hash.h"

#include <fmt/ranges.h>
#include <openssl/evp.h>

#include <array>
#include <stdexcept>

namespace Core {

std::string Hash::Compute(std::string_view text) {
    std::array<unsigned char, 16> digest{};
    if (!EVP_Digest(text.data(), text.size(), digest.data(), nullptr, EVP_md5(), nullptr))
        throw std::runtime_error("This machine has no MD5");
    return fmt::format("{:02x}", fmt::join(digest, ""));
}

}  // namespace Core
