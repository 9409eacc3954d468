#pragma once

#include "Core/Services/Testers/TestersPanel.h"
#include "Engine/Container/ContainerContext.h"

/// Returns the controls on a page of the testers' panel. Throws if there is no such page.
inline Core::CheatItems TestersPage(std::string_view header,
                                    Engine::Container& container = *Engine::ContainerContext::Get()) {
    const std::vector<Core::CheatList> pages = container.Make<Core::TestersPanelModel>()->Pages();
    const auto page = std::ranges::find(pages, header, &Core::CheatList::Header);
    if (page == pages.end()) throw std::runtime_error("The testers' panel has no page " + std::string(header));
    return page->Cheats;
}
