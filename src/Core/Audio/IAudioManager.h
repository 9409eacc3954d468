#pragma once

#include <string>
#include <vector>

#include "Core/Core.h"

namespace Core {

/// The music and sounds of the current state.
class IAudioManager {
public:
    virtual ~IAudioManager() = default;
    virtual Task<> LoadConfigs(std::vector<std::string> addresses, CancelToken token = {}) = 0;
    virtual Task<> LoadAssets(CancelToken token = {}) = 0;  ///< what the configurations name
    virtual void PlayMusic() = 0;
    virtual void StopMusic() = 0;
};

}  // namespace Core
