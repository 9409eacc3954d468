/*
 * Opens the pages of the editor on prepared boards and saves a picture of each, then checks the
 * layout in a tall window. Open() must come first, since it sets the editor pointer that the
 * helpers use. Load then replaces the board, and Show switches to a page and takes the picture.
 */
#include "Core/Basics/SceneExtensions.h"
#include "Game/Editor/BoardEdits.h"
#include "Game/Editor/EditorFixture.h"

namespace {

/// Opens the editor's pages, with boards that contain all kinds of objects.
class EditorGalleryTest : public EditorFixture {
protected:
    // Hides the Load of the base class, which goes through the server and the load page. The
    // editor gets its own copy of the board, so edits don't reach the asset.
    void Load(const std::string& board) {
        const auto asset = Current<Assets>().Load<BoardConfigAsset>("levels/boards/" + board);
        editor->SetModel(std::make_shared<BoardConfig>(asset->Board));
    }
    void Show(const std::string& name, EditorSign sign) {
        // A page already in use is not pressed again, so Show can picture the same page twice, as
        // with "decors" and "decors-size".
        if (!editor->IsInUse(sign)) editor->Press(sign);
        RunFor(0.1);
        gallery.Save("editor-" + name);
    }

    /// Selects a mechanic with a click and shows its settings.
    void Choose(MechanicType type) {
        // The board must contain a mechanic of this type, since the result is used without a
        // check. The first one in the list is taken.
        const auto mechanic = std::ranges::find(editor->Model()->Mechanics, type, &MechanicConfig::Type);
        editor->OnPointerDown(mechanic->Position, false);
        Show(type == MechanicType::Lock ? "select-lock" : "select-tunnel", EditorSign::Select);
    }
};

TEST_F(EditorGalleryTest, EveryPageOpens) {
    Open();
    Load("061-1");
    editor->OnPointerDown({1, 11}, false);
    Show("blocks", EditorSign::Blocks);
    Load("055-1");
    editor->Do([](BoardConfig& board) {
        for (int x = 2; x < 5; ++x) PutBlock(board, {x, 1}, BlockType::None);
        PutMechanic(board, {2, 1}, MechanicType::ScoopLeft);
        PutMechanic(board, {1, 4}, MechanicType::Box);
        for (int x = 2; x < 8; ++x) PutMechanic(board, {x, 7}, MechanicType::Box);
        for (const int x : {3, 4, 5}) PutMechanic(board, {x, 5}, MechanicType::Rubber);
        for (const int x : {1, 8}) PutMechanic(board, {x, 3}, MechanicType::Ice);
        for (const float x : {0.5f, 9.5f}) board.Decors.push_back({.Position = {x, 0.5f}});
    });
    Show("mechanics", EditorSign::Mechanics);
    Show("walls", EditorSign::Walls);
    Show("decors", EditorSign::Decors);
    // Selects the first of the two decors added above, so that the next picture shows the page
    // with a selection.
    editor->OnDecorClicked(0, false);
    Show("decors-size", EditorSign::Decors);
    Show("select", EditorSign::Select);
    for (const MechanicType type : {MechanicType::TunnelUp, MechanicType::Lock}) Choose(type);

    Load("029-1");
    editor->Change([](BoardConfig& board) {
        using enum BlockType;
        // Six trays with two to four blocks, mixing fixed colours with random ones.
        board.Trays = {{{Block4, Block0, Block2}},
                       {{Block0, Block4, BlockRandom}},
                       {{BlockRandom, BlockRandom, Block9}},
                       {{Block4, Block0, BlockRandom, Block2}},
                       {{Block4, BlockRandom}},
                       {{Block9, Block4, BlockRandom}}};
    });
    Show("blocks-few", EditorSign::Blocks);
    Show("trays", EditorSign::Trays);
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// Testers open the editor in the window in which they play.
TEST_F(EditorGalleryTest, PostsFillTheHeightOfATallWindow) {
    Open();
    // The size changes after the editor is open, so the posts have to follow the new window.
    Current<Display>().SetSize({1080, 2400});
    RunFor(0.1);
    const SceneObject& ground = Find("Ground");
    const Rect window = ground.GetTransform().LocalRect();
    for (const char* post : {"Left/Post", "Right/Post"}) {
        // Both areas must be in the space of the ground to be comparable. The posts may reach
        // beyond the window but may not leave a gap.
        const Rect area = TransformBoundsTo(Find(post), ground);
        EXPECT_LE(area.min.y, window.min.y) << post;
        EXPECT_GE(area.Max().y, window.Max().y) << post;
    }
}

}  // namespace
