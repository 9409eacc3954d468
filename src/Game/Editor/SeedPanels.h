#pragma once

#include "Core/Widgets/Components/ProgressBar.h"
#include "Core/Widgets/Lists/ListView.h"
#include "Core/Widgets/StateViews/StateViewContainer.h"
#include "Engine/Interface/Slider.h"
#include "Engine/Interface/Toggle.h"
#include "Game/Editor/EditorControls.h"
#include "Game/Editor/Seeds.h"

namespace Game {

// ---- Lists of seeds ------------------------------------------------------------------------------------------------

enum class SeedAction {
    Play,
    PlayBot,
    RateAgain,
    Move  ///< adds it to the seeds stored with the board, or removes it from them
};

struct SeedRow {
    SeedData Seed;
    bool IsRated = true;          ///< whether its win rate was measured on the board as it is now
    std::optional<bool> IsValid;  ///< whether its win rate is in the target range; empty in lists without a target
    std::string RatingLook;       ///< "rated" while it is being rated, "locked" while the board is busy with other work
    bool IsKept = false;          ///< in search results: whether it is stored with the board
    std::function<void(SeedAction)> Do;
};

class SeedPanelItem final : public ListViewComponent<SeedRow> {
    DESCRIBED(SeedPanelItem)
    Task<> OnInitialize(CancelToken token) override;

    Link<Label> _value;
    Link<Label> _winrate;
    Link<StateViewContainer> _winrateLook;
    Link<StateViewContainer> _ratingLook;
    Link<StateViewContainer> _keptLook;
    std::vector<Link<Button>> _buttons;  // in the order of `SeedAction`
};

/// A list of seeds of one board, with buttons to play them, rate them again, and add or remove them.
class SeedList : public EditorPanel {
    DESCRIBED(SeedList)
public:
    void OnUpdate() override;

protected:
    using Progress = SeedGenerationManager::Progress;

    virtual Progress Search() const = 0;  ///< the state of the search for the board, or null if no board is shown
    virtual std::vector<SeedRow> Rows() const = 0;
    virtual void Move(SeedData seed) = 0;
    void Refresh() override { _areRowsOutdated = true; }
    Task<> RateAgain(int32_t seed);

    SeedGenerationManager* Seeds = nullptr;

private:
    void ShowRows();
    void Do(SeedAction action, SeedData seed);
    void Play(int32_t seed, bool isBot);

    Link<ListView> _rows;
    std::optional<int32_t> _seedBeingRated;
    std::tuple<size_t, int, bool> _shown;  // number of seeds, number of valid ones, and whether the board is busy
    bool _areRowsOutdated = true;
    double _shownAt = 0;
};

// ---- Searches ------------------------------------------------------------------------------------------------------

/// The progress of the search for one board, and the seeds found. Those in the target range are listed first.
class GenerationResultsPanel final : public SeedList {
    DESCRIBED(GenerationResultsPanel)
public:
    void Show(Progress search);
    void OnCreated() override;
    void OnUpdate() override;

private:
    Progress Search() const override { return _search; }
    std::vector<SeedRow> Rows() const override;
    void Move(SeedData seed) override { Store({seed}); }
    void Store(std::vector<SeedData> seeds) { Editor->Report(Keep(std::move(seeds)), "Not saved").Forget(); }
    Task<> Keep(std::vector<SeedData> seeds);
    void AskForName(const SharedBoard& board, const std::function<void(BoardConfig&)>& add);
    SharedBoard StoredBoard() const;

    BoardStorage* _storage = nullptr;
    ILevelsLoader* _loader = nullptr;
    bool _writesBoards = false;  // whether added seeds are saved on the server at once
    Link<Label> _iterationText;
    Link<Label> _seedText;
    Link<Label> _averageText;
    Link<ProgressBar> _iterations;
    Link<ProgressBar> _found;
    Link<Button> _start;
    Link<Button> _stop;
    Link<Button> _keepValid;
    Link<Button> _clear;

    Progress _search;
    std::vector<Handle> _clicks;
};

/// An entry in a list of searches, with a name and a progress bar.
struct SearchRow {
    SeedGenerationManager::Progress Search;
    bool IsChosen = false;
    std::function<void()> Open;
    std::function<void()> Remove;
};

class SeedGenerationWidget final : public ListViewComponent<SearchRow> {
    DESCRIBED(SeedGenerationWidget)
public:
    void OnUpdate() override;

private:
    Task<> OnInitialize(CancelToken token) override;

    std::string _name;
    Link<Label> _boardId;
    Link<ProgressBar> _bar;
    Link<StateViewContainer> _barLook;
    Link<SceneObject> _chosen;
    Link<Button> _remove;
};

/// A list of all searches, and the results of the selected one.
class SearchesPanel final : public Component {
    DESCRIBED(SearchesPanel)
public:
    void Open(SeedGenerationManager::Progress search);
    void OnCreated() override;
    void OnEnabled() override { _shown.reset(); }
    void OnUpdate() override;

private:
    SeedGenerationManager* _seeds = nullptr;
    Link<ListView> _searches;
    Link<GenerationResultsPanel> _results;
    Link<Button> _close;
    SeedGenerationManager::Progress _open;
    std::optional<std::vector<SeedGenerationManager::Progress>> _shown;
    Handle _click;
};

/// The list of running searches below the board.
class SeedWidgetPanel final : public Component {
    DESCRIBED(SeedWidgetPanel)
public:
    void OnUpdate() override;

private:
    LevelEditor* _editor = nullptr;
    SeedGenerationManager* _seeds = nullptr;
    Link<ListView> _searches;
    Link<SearchesPanel> _page;
    std::vector<SeedGenerationManager::Progress> _shown;
};

// ---- The seeds page ------------------------------------------------------------------------------------------------

/// The seeds that are stored with the board, and the settings of the search for others.
class SeedsPanel final : public SeedList {
    DESCRIBED(SeedsPanel)
public:
    void OnCreated() override;
    void OnEnabled() override;
    void OnUpdate() override;

private:
    Progress Search() const override;
    std::vector<SeedRow> Rows() const override;
    void Move(SeedData seed) override { Delete(seed.Seed).Forget(); }
    Task<> Delete(int32_t seed);
    Task<> ClearSeeds();
    Task<> RateUnrated();

    void ShowSettings(const SeedGenerationSettings& settings);
    TextInput* ReadSettings(SeedGenerationSettings& settings) const;
    void Start();

    Link<Toggle> _firstTab;
    Link<Toggle> _asksBeforeDeleting;
    Link<Button> _deleteAll;
    Link<Button> _rateUnrated;
    Link<TextInput> _seedsToGenerate;
    Link<TextInput> _simulationsCount;
    Link<TextInput> _targetWinrate;
    Link<TextInput> _threshold;
    Link<TextInput> _timeout;
    Link<Button> _start;
    Link<GenerationResultsPanel> _found;
    Link<SearchesPanel> _searches;

    mutable Progress _own;       // for a board without a search
    SharedBoard _settingsBoard;  // the board whose search settings are in the fields
    std::vector<Handle> _clicks;
};

/// Sets how deep the editor's bot searches, with a slider or one of three presets.
class BotSettingsPanel final : public EditorPanel {
    DESCRIBED(BotSettingsPanel)
public:
    void OnCreated() override;

private:
    void Refresh() override;

    Link<Slider> _depthSlider;
    Link<Label> _depthText;
    Link<Button> _smart;
    Link<Button> _average;
    Link<Button> _dumb;
    int _smartBotDepth = 7;
    int _averageBotDepth = 3;
    int _dumbBotDepth = 1;
    std::vector<Handle> _listening;
};

}  // namespace Game
