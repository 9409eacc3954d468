#pragma once

#include <map>

#include "Engine/Graphics/TileLayer.h"
#include "Engine/Interface/Toggle.h"
#include "Game/Editor/EditorControls.h"
#include "Game/Stage/MechanicView.h"

namespace Game {

/// The addresses of pictures in palettes; `None` is the sponge.
std::string PaletteSprite(BlockType type);
std::string PaletteSprite(MechanicType type);
std::string PaletteSprite(DecorType type);

/// The frame as it is drawn, and the designer's pen on it. Beneath "Cells" one unit is one cell.
class LevelEditorBoardView final : public EditorPanel, public IPointerDownHandler, public IPointerUpHandler {
    DESCRIBED(LevelEditorBoardView)
public:
    void OnCreated() override;
    void OnPointerDown(const PointerEvent& event) override { Begin(event.position, false); }
    void OnPointerUp(const PointerEvent&) override;
    void OnUpdate() override;
    void OnDisabled() override;
    void Refresh() override;

private:
    void Fit(GridPoint size);
    void ShowMechanic(const MechanicConfig& mechanic);
    void ShowDecors();

    Vector2 ToCells(Vector2 screenPoint) const;
    void Begin(Vector2 screenPoint, bool erases);
    void Continue();
    void End();
    void LetGo();
    std::optional<size_t> DecorAt(Vector2 point) const;

    Link<SceneObject> _cells;
    Link<TileLayer> _walls;
    Link<SceneObject> _ground;  // hides what of the floor lies beyond the grid
    Link<TileLayer> _floor;
    Link<TileLayer> _lines;
    Link<SpriteRenderer> _frame;
    Link<SceneObject> _blocks;
    Link<SceneObject> _mechanics;
    Link<SceneObject> _decors;
    Link<SceneObject> _mark;
    std::map<BlockType, Link<TileLayer>> _blockLayers;

    bool _isDrawing = false;
    bool _erases = false;
    GridPoint _last;
    std::optional<size_t> _dragged;  // a decor
    Vector2 _grip;                   // from the pointer to its middle
};

/// One row of things to draw with.
class Palette final : public EditorPanel {
    DESCRIBED(Palette)
    void Refresh() override;

    struct Choice {
        std::string picture;  // none is an empty place
        bool isOn = false;
        std::function<void(Brush&)> choose;
    };
    std::vector<Choice> Choices() const;

    EditorSign _mode = EditorSign::Blocks;
    std::vector<Link<Pick>> _picks;
    std::vector<std::string> _pictures;
    std::vector<Handle> _clicks;
};

/// What can be changed in a thing that was chosen on the board: the blocks in a tunnel, the metal of a lock or key, the
/// size of a decor.
class SelectionPanel final : public EditorPanel {
    DESCRIBED(SelectionPanel)
public:
    void OnCreated() override;

private:
    void Refresh() override;

    Link<SceneObject> _tunnel;
    Link<IntValuePanel> _tunnelSize;
    Link<SceneObject> _metals;
    Link<SceneObject> _decor;
    Link<FloatValuePanel> _decorScale;
    std::vector<Handle> _listening;
};

/// What is known of the frame, and what is wrong with it.
class LevelInfoPanel final : public EditorPanel {
    DESCRIBED(LevelInfoPanel)
    void Refresh() override;

    Link<Label> _text;
    Link<SceneObject> _rows;
};

/// Over the board: undo and redo, the frame's name, and the buttons that play it; under it the last cell. The desk
/// makes room while somebody plays.
class EditorBar final : public EditorPanel {
    DESCRIBED(EditorBar)
public:
    void OnCreated() override;

private:
    void Refresh() override;

    Link<Button> _undo;
    Link<Button> _redo;
    Link<Button> _play;
    Link<Button> _bot;
    Link<Label> _name;
    Link<Label> _cell;
    Link<SceneObject> _desk;
    Link<LevelEditorBoardManager> _player;
    std::vector<Handle> _clicks;
};

/// Colours in the order in which they were chosen. One that is new takes the place that became free last.
class ColourSet {
public:
    explicit ColourSet(std::vector<BlockType> colours = {}) : _places(std::move(colours)) {}
    void Flip(BlockType colour);
    std::vector<BlockType> Colours() const;

private:
    std::vector<BlockType> _places;  // `None` is free
    std::vector<size_t> _free;
};

/// How large the level is, which colours it has, and how it looks while it is played.
class LevelPage final : public EditorPanel {
    DESCRIBED(LevelPage)
public:
    void OnCreated() override;

private:
    void Refresh() override;
    void OnEnabled() override;

    Link<IntValuePanel> _columns;
    Link<IntValuePanel> _rows;
    Link<IntValuePanel> _hand;
    Link<SceneObject> _colours;
    Link<Toggle> _showsUi;
    Link<Toggle> _isPlain;
    Link<Toggle> _isHard;
    Link<SceneObject> _hardRow;
    std::vector<Link<Pick>> _picks;
    ColourSet _chosen;
    std::vector<Handle> _listening;
};

/// Questions on paper, and messages that go by themselves.
class EditorMessages final : public EditorPanel {
    DESCRIBED(EditorMessages)
public:
    void OnCreated() override;

private:
    void Refresh() override;
    Task<> Show(std::string message, bool isWarning);

    Link<SceneObject> _slip;
    Link<Label> _question;
    Link<Button> _yes;
    Link<Button> _no;
    Link<SceneObject> _message;
    std::vector<Handle> _listening;
    int _messages = 0;
};

}  // namespace Game
