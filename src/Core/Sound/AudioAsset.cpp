/*
 * Describes the stored fields of audio assets and supplies what no JSON file defines.
 * AddWithoutFiles derives asset names from the sound files, and OnLoaded finds the clips by the
 * same rules, so a change to NameOf or FamilyOf affects both.
 */
#include "Core/Sound/AudioAsset.h"

namespace Core {

DESCRIBE(FadeSettings) {
    is.Stored<&FadeSettings::Range>("Range");
    is.Stored<&FadeSettings::Duration>("Duration");
    is.Stored<&FadeSettings::Curve>("Curve");
}
DESCRIBE(AudioAsset) {
    is.A<DataAsset>();
    is.Marked(AssetsWithoutFiles{&AudioAsset::AddWithoutFiles});
    is.Stored<&AudioAsset::Clips>("Clips");
    is.Stored<&AudioAsset::IsScale>("IsScale");
    is.Stored<&AudioAsset::Volume>("Volume");
    is.Stored<&AudioAsset::Pitch>("Pitch");
    is.Stored<&AudioAsset::Loop>("Loop");
    is.Stored<&AudioAsset::Accompanies>("Accompanies");
    is.Stored<&AudioAsset::HushesMusic>("HushesMusic");
    is.Stored<&AudioAsset::FadeIn>("FadeIn");
    is.Stored<&AudioAsset::FadeOut>("FadeOut");
}
DESCRIBE(AudioConfig) {
    is.A<DataAsset>();
    is.Stored<&AudioConfig::Musics>("Musics");
    is.Stored<&AudioConfig::Sounds>("Sounds");
}

namespace {

// Without a slash, npos + 1 wraps to 0 and the whole address is the name.
std::string NameOf(const std::string& address) { return address.substr(address.rfind('/') + 1); }

/// Returns a name without its number: "merge" for "merge-2".
std::string FamilyOf(const std::string& name) {
    // In "merge-2" this finds the dash at 5, with a digit after it. "level2" has a letter before
    // its number and stays whole.
    const size_t dash = name.find_last_not_of("0123456789");
    return dash + 1 < name.size() && name[dash] == '-' ? name.substr(0, dash) : name;
}

}  // namespace

void AudioAsset::OnLoaded() {
    // Clips listed in a JSON file take precedence over the search by name.
    if (!Clips.empty()) return;
    const std::string own = Reference().AssetName();
    for (const Assets::Entry* sound : Current<Assets>().Under("sound/")) {
        const std::string name = NameOf(sound->address);
        // The asset "merge" collects "merge-1" and "merge-2", while "merge-2" gets only its own
        // file. The order of the files becomes the order of the steps if IsScale is set.
        if (name == own || FamilyOf(name) == own) Clips.push_back(Current<Assets>().Load<SoundClip>(sound->address));
    }
}

/// Adds an asset for each sound file that no JSON file describes.
void AudioAsset::AddWithoutFiles(Engine::Assets& assets) {
    for (const Assets::Entry* sound : assets.Under("sound/")) {
        const std::string name = NameOf(sound->address);
        // Both names are equal for a sound without a number, and numbered files share a family, so
        // the same address is added repeatedly.
        for (const std::string& asset : {name, FamilyOf(name)}) assets.AddWithoutFile("audio/" + asset, "AudioAsset");
    }
}

std::vector<AudioReference> AudioConfig::Assets() const {
    std::vector<AudioReference> all = Musics;
    all.insert(all.end(), Sounds.begin(), Sounds.end());
    return all;
}

}  // namespace Core
