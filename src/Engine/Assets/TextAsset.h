#pragma once

#include <filesystem>
#include <memory>
#include <string>

namespace Engine {

/// A plain text file in UTF-8.
struct TextAsset {
    std::string text;

    static std::shared_ptr<TextAsset> LoadAsset(const std::filesystem::path& file);
};

}  // namespace Engine
