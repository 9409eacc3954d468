#include <benchmark/benchmark.h>

#include "Core/Widgets/ItemViews/ItemViews.h"
#include "Engine/Assets/Assets.h"
#include "Engine/Assets/Template.h"
#include "Engine/Graphics/Camera.h"
#include "Engine/Graphics/Canvas.h"
#include "Engine/Graphics/Display.h"
#include "Engine/Graphics/Renderer.h"
#include "Engine/Interface/ScrollView.h"
#include "Engine/Scene/Scene.h"

using namespace Core;

// A leaderboard of 100 rows: what it costs to open it, and a frame while it scrolls.

namespace {

class BenchRow final : public ListViewComponent<int> {
    DESCRIBED(BenchRow)
    Task<> OnInitialize(CancelToken) override {
        _name->Text = "Player " + std::to_string(Model);
        _score->Text = std::to_string(10000 - Model);
        return Done();
    }
    Link<Label> _name, _score;
};
DESCRIBE(BenchRow) {
    is.A<ListViewComponent<int>>();
    is.Stored<&BenchRow::_name>("Name");
    is.Stored<&BenchRow::_score>("Score");
}

struct Leaderboard {
    Context context;
    std::optional<Renderer> renderer;
    SceneObject* list = nullptr;

    Leaderboard() {
        context.Set(std::make_shared<Display>(Display::Kind::Picture, Vector2{1080, 1920}, ""));
        renderer.emplace();
        Scene& scene = Current<Scene>();
        scene.Create("Camera").Add<Camera>().Layers = 1 << 5;
        SceneObject& canvas = scene.Create("Canvas");
        canvas.Layer = 5;
        canvas.Add<Canvas>();
        list = &Instantiate("interface/list", &canvas);
        list->Find("Rows")->Add<ListView>();
        const std::filesystem::path folder = "/tmp/list-bench";
        Current<Assets>().Add(folder);
        list->Find("Rows")->Get<ListView>()->Element = "bench-row";
        Current<Loop>().Step(0);
    }
    void Fill(int count) {
        std::vector<int> players(static_cast<size_t>(count));
        for (int i = 0; i < count; ++i) players[static_cast<size_t>(i)] = i;
        list->Find("Rows")->Get<ListView>()->Spawn(players).Forget();
    }
};

void OpenList(benchmark::State& state) {
    Leaderboard board;
    board.Fill(1);  // its template is loaded
    Current<Loop>().Step(0.016f);
    for (auto _ : state) {
        board.Fill(static_cast<int>(state.range(0)));
        Current<Loop>().Step(0.016f);
        Current<Loop>().Step(0.016f);
        state.PauseTiming();
        board.list->Find("Rows")->Get<ListView>()->Clear();
        Current<Loop>().Step(0.016f);
        state.ResumeTiming();
    }
}

void ScrollList(benchmark::State& state) {
    Leaderboard board;
    board.Fill(static_cast<int>(state.range(0)));
    Current<Loop>().Step(0.016f);
    Current<Loop>().Step(0.016f);
    float at = 0;
    for (auto _ : state) {
        at += 0.002f;
        board.list->Get<ScrollView>()->SetPosition({0, std::abs(std::fmod(at, 2.0f) - 1)});
        Current<Loop>().Step(0.016f);
    }
}

BENCHMARK(OpenList)->Arg(8)->Arg(100)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(ScrollList)->Arg(8)->Arg(100)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
