/*
 * Spreads one colour over many components in two separate ways. Groups serve the interface and
 * pass the colour down through nested groups, while a proxy hands it to acceptors that each know
 * how to colour their kind of renderer. Empty links are skipped throughout.
 */
#include "Core/Widgets/Components/ColorGroup.h"

#include "Engine/Graphics/Trail.h"
#include "Engine/Motion/Tween.h"

namespace Core {

DESCRIBE(ColorGroup) {
    is.A<Component>();
    is.Stored<&ColorGroup::Groups>("Groups");
    is.Stored<&ColorGroup::Texts>("Texts");
    is.Stored<&ColorGroup::Images>("Images");
    is.Callable<&ColorGroup::Set>("Set");
    is.Callable<&ColorGroup::Animate>("Animate");
}
DESCRIBE(ColorAcceptor) {
    is.A<Component>();
    is.Callable<&ColorAcceptor::SetColor>("SetColor");
}
DESCRIBE(ColorProxy) {
    is.A<Component>();
    is.Stored<&ColorProxy::_colorAcceptors>("ColorAcceptors");
    is.Callable<&ColorProxy::SetColor>("SetColor");
}

// ---- The interface -------------------------------------------------------------------------------------------------

void ColorGroup::OnCreated() {
    // A single entry in one of the lists turns the automatic selection off for all three.
    if (Groups.empty() && Texts.empty() && Images.empty()) AutoPickUp();
}

void ColorGroup::AutoPickUp() {
    const auto pickUp = [&]<class T>(std::vector<Link<T>>& components) {
        // Clearing first lets a repeated call replace the old selection instead of adding
        // duplicates.
        components.clear();
        for (T* component : Owner().GetAllInChildren<T>(IncludeInactive)) components.emplace_back(component);
    };
    pickUp(Groups);
    pickUp(Texts);
    pickUp(Images);
    // The search covers the group's own object too. If the group stayed in its own list, Set would
    // call itself without end.
    std::erase(Groups, Link(this));
}

void ColorGroup::Set(Colour colour) {
    for (const auto& group : Groups) {
        if (group) group->Set(colour);
    }
    for (const auto& text : Texts) {
        if (text) text->colour = colour;
    }
    for (const auto& image : Images) {
        if (image) image->colour = colour;
    }
}

void ColorGroup::Animate(Colour from, Colour to, float duration) {
    // No handle of the tween is kept, so an earlier animation is found by its owner. Otherwise
    // both would set colours in turn.
    KillTweens(*this);
    Change(*this, from, to, duration, [this](Colour step) { Set(step); });
}

// ---- Sprites and trails --------------------------------------------------------------------------------------------

void ColorProxy::SetColor(Colour colour) {
    // Unlike a colour group, the proxy does not search for targets: with an empty list it does
    // nothing.
    for (const auto& acceptor : _colorAcceptors) {
        if (acceptor) acceptor->SetColor(colour);
    }
}

// Colours all listed sprites alike. Each colour is replaced as a whole, including its opacity if
// it has one.
class SpriteRendererColorAcceptor final : public ColorAcceptor {
    DESCRIBED(SpriteRendererColorAcceptor)
    void SetColor(Colour colour) override {
        for (const auto& sprite : _spriteRenderer) {
            if (sprite) sprite->colour = colour;
        }
    }
    std::vector<Link<SpriteRenderer>> _spriteRenderer;
};
DESCRIBE(SpriteRendererColorAcceptor) {
    is.A<ColorAcceptor>();
    is.Stored<&SpriteRendererColorAcceptor::_spriteRenderer>("SpriteRenderer");
}

/// Sets the colour of the whole trail, or one colour of its gradient.
class TrailRendererColorAcceptor final : public ColorAcceptor {
    DESCRIBED(TrailRendererColorAcceptor)
    void SetColor(Colour colour) override {
        if (!_trailRenderer) return;
        // With index 1 and three colours, only the middle one changes. An index beyond the
        // gradient throws, since at() checks the range. Without an index, the whole gradient is
        // replaced by a single colour.
        if (_gradientIndex)
            _trailRenderer->Colours.at(*_gradientIndex) = colour;
        else
            _trailRenderer->Colours = {colour};
    }
    Link<Trail> _trailRenderer;
    std::optional<size_t> _gradientIndex;
};
DESCRIBE(TrailRendererColorAcceptor) {
    is.A<ColorAcceptor>();
    is.Stored<&TrailRendererColorAcceptor::_trailRenderer>("TrailRenderer");
    is.Stored<&TrailRendererColorAcceptor::_gradientIndex>("GradientIndex");
}

}  // namespace Core
