#pragma once

#include <string_view>

#include "Game/Game.h"

namespace Game {

/// A place in the game where an advert may play.
class IAdvertPlacement {
public:
    virtual ~IAdvertPlacement() = default;
    virtual bool IsReady() const = 0;
    virtual void Display() = 0;      ///< the player has been offered it
    virtual Task<bool> Watch() = 0;  ///< ends with whether he has seen it whole
};
class IAdvertManager {
public:
    virtual ~IAdvertManager() = default;
    virtual IAdvertPlacement* FindPlacement(std::string_view id) const = 0;
};

/// Null while no advert can play there, or when there are none at all.
IAdvertPlacement* FindReadyAdvert(const IAdvertManager* adverts, std::string_view id);

}  // namespace Game
