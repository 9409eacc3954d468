/*
 * Reads a whole file into a shared text asset, without a leading byte order mark that would
 * otherwise count as text.
 */
#include "Engine/Assets/TextAsset.h"

#include "Engine/Device/Files.h"

namespace Engine {

std::shared_ptr<TextAsset> TextAsset::LoadAsset(const std::filesystem::path& file) {
    constexpr std::string_view ByteOrderMark = "\uFEFF";  // some editors add it
    std::string text = ReadFile(file).value();
    if (text.starts_with(ByteOrderMark)) text.erase(0, ByteOrderMark.size());
    return std::make_shared<TextAsset>(std::move(text));
}

}  // namespace Engine
