#pragma once

#include "Game/Home/HomeCounter.h"

/// Somewhere to go from home, before there is such a place.
struct FakePlace final : Game::IHomePlace {
    explicit FakePlace(std::string name, bool isOpen = true) : name(std::move(name)), isOpen(isOpen) {}
    std::string PlaceName() const override { return name; }
    bool IsHere() const override { return isHere; }
    bool IsOpen() const override { return isOpen; }
    void Enter() override { isHere = isOpen; }
    void Leave() override { isHere = false; }
    const std::string name;
    const bool isOpen;
    bool isHere = false;
};
