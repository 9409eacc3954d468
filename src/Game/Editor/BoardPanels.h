#pragma once

#include <map>

#include "Engine/Graphics/TileLayer.h"
#include "Engine/Interface/Toggle.h"
#include "Game/Editor/EditorControls.h"
#include "Game/Stage/MechanicView.h"

namespace Game {

/// Return the address of the picture in a palette. `None` is the eraser.
std::string PaletteSprite(BlockType type);
std::string PaletteSprite(MechanicType type);
std::string PaletteSprite(DecorType type);

/// Shows the board, and lets the designer draw on it. Positions below the object "Cells" are measured in cells.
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
    void StopDrawing();
    std::optional<size_t> DecorAt(Vector2 point) const;

    Link<SceneObject> _cells;
    Link<TileLayer> _walls;
    Link<SceneObject> _ground;  // clips the floor to the grid
    Link<TileLayer> _floor;
    Link<TileLayer> _lines;
    Link<SpriteRenderer> _border;
    Link<SceneObject> _blocks;
    Link<SceneObject> _mechanics;
    Link<SceneObject> _decors;
    Link<SceneObject> _mark;
    std::map<BlockType, Link<TileLayer>> _blockLayers;

    bool _isDrawing = false;
    bool _erases = false;
    GridPoint _lastCell;
    std::optional<size_t> _dragged;  // index of the decor that is being dragged
    Vector2 _grip;                   // from the pointer to the decor's centre
};

/// The palette of one drawing mode.
class Palette final : public EditorPanel {
    DESCRIBED(Palette)
    void Refresh() override;

    struct Choice {
        std::string Picture;  // empty for a gap
        bool IsOn = false;
        std::function<void(Brush&)> Choose;
    };
    std::vector<Choice> Choices() const;

    EditorSign _mode = EditorSign::Blocks;
    std::vector<Link<Pick>> _picks;
    std::vector<std::string> _pictures;
    std::vector<Handle> _clicks;
};

/// Changes the selected object: the number of blocks in a tunnel, the metal of a lock or key, the scale of a decor.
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

/// Shows the size of the board, its number of blocks, and the errors in it.
class LevelInfoPanel final : public EditorPanel {
    DESCRIBED(LevelInfoPanel)
    void Refresh() override;

    Link<Label> _text;
    Link<SceneObject> _rows;
};

/// The controls around the board: undo, redo, the board's name, and the buttons that play it; below the board, the
/// position of the last cell. Hides the editor while a board is played.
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

/// Colours in the order in which they were chosen. A new one fills the slot that was freed last, if there is any.
class ColourSet {
public:
    explicit ColourSet(std::vector<BlockType> colours = {}) : _slots(std::move(colours)) {}
    void Flip(BlockType colour);
    std::vector<BlockType> Colours() const;

private:
    std::vector<BlockType> _slots;  // `None` is a free slot
    std::vector<size_t> _freeSlots;
};

/// The page with the sizes of the board and the hand, the colours of random blocks, and the display settings for
/// playing.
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

/// Shows questions until they are answered, and messages for a few seconds.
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
