/*
 * Opens and destroys the same list of 100 entries in each iteration, with the list type as the
 * template parameter. OpenList writes a small row template to a temporary folder and adds that
 * folder to the assets, so both list types create their rows from the same element. BenchRow fills
 * the label of a row from its model.
 */
#include <benchmark/benchmark.h>

#include <fstream>

#include "Core/Widgets/Lists/LongListView.h"
#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Renderer.h"
#include "Engine/Scene/Scene.h"
#include "Engine/Text/Label.h"

// Measures opening a leaderboard of 100 rows, once with a view for every row and once only for the visible ones.

using namespace Core;

namespace {

// The template in bench-row.json refers to this component by its name, so rename both together.
class BenchRow final : public ListViewComponent<int> {
    DESCRIBED(BenchRow)
    Task<> OnInitialize(CancelToken) override {
        Owner().GetInChildren<Label>()->Text = "Player " + std::to_string(Model);
        return Done();
    }
};
DESCRIBE(BenchRow) { is.A<ListViewComponent<int>>(); }

template<class List> void OpenList(benchmark::State& state) {
    Context context;
    context.Set(std::make_shared<Display>(Display::Kind::Picture, Vector2{1080, 1920}, ""));
    const Renderer renderer;
    SceneObject& canvas = Current<Scene>().Create("Canvas");
    canvas.Layer = 5;
    canvas.Add<Canvas>();
    // Bit 5 matches the canvas's layer 5; with another mask, the camera would miss the list.
    Current<Scene>().Create("Camera").Add<Camera>().Layers = 1 << 5;
    const auto folder = std::filesystem::temp_directory_path() / "street-kitchen-bench";
    std::filesystem::create_directories(folder);
    // The temporary stream closes at the end of this statement, so the file is complete before the
    // folder is added.
    std::ofstream(folder / "bench-row.json") << R"({ "template": "interface/row", "components": { "BenchRow": {} } })";
    Current<Assets>().Add(folder);
    const auto row = Current<Assets>().Load<const Template>("bench-row");  // keeps the template loaded
    // The values are all zero, so each created row reads "Player 0".
    const std::vector<int> players(100);
    for (auto _ : state) {
        SceneObject& view = Instantiate("interface/list", &canvas);
        auto& list = view.Find("Rows")->Add<List>();
        list.Element = "bench-row";
        list.Spawn(players).Forget();
        // Building the rows and the first three frames count as opening, and so does destroying
        // the view.
        for (int frame = 0; frame < 3; ++frame) Current<Loop>().Step(1.0f / 60);
        view.Destroy();
    }
}

BENCHMARK(OpenList<ListView>)->Unit(benchmark::kMillisecond);
BENCHMARK(OpenList<LongListView>)->Unit(benchmark::kMillisecond);

}  // namespace
