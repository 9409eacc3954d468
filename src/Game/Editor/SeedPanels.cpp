/*
 * Shows the seeds of a board, runs searches for new ones, and lets the designer play, rate and
 * store them. Both seed lists share a base that polls their search and rebuilds the rows when its
 * counts change or `Refresh` marks them outdated; a button in a row calls back into its list
 * through `Do`. `SeedsPanel` passes the settings in its fields to `Seeds` and hands the current
 * search to a `GenerationResultsPanel`, which adds chosen seeds to the board. Panels notice new or
 * finished searches by comparing them with those they showed last.
 */
#include "Game/Editor/SeedPanels.h"

#include <fmt/format.h>

#include <cmath>
#include <functional>

#include "Core/Basics/Collections/Collections.h"
#include "Game/Editor/BoardEdits.h"
#include "Game/Editor/LevelsProvider.h"

namespace Game {

DESCRIBE(SeedPanelItem) {
    is.A<ListViewComponent<SeedRow>>();
    is.Stored<&SeedPanelItem::_value>("Value");
    is.Stored<&SeedPanelItem::_winrate>("Winrate");
    is.Stored<&SeedPanelItem::_winrateLook>("WinrateLook");
    is.Stored<&SeedPanelItem::_ratingLook>("RatingLook");
    is.Stored<&SeedPanelItem::_keptLook>("KeptLook");
    is.Stored<&SeedPanelItem::_buttons>("Buttons");
}
DESCRIBE(SeedList) {
    is.A<EditorPanel>();
    is.Injected<&SeedList::Seeds>();
    is.Stored<&SeedList::_rows>("Rows");
}
DESCRIBE(GenerationResultsPanel) {
    is.A<SeedList>();
    is.Injected<&GenerationResultsPanel::_storage, &GenerationResultsPanel::_loader>();
    is.Stored<&GenerationResultsPanel::_writesBoards>("WritesBoards");
    is.Stored<&GenerationResultsPanel::_iterationText>("IterationText");
    is.Stored<&GenerationResultsPanel::_seedText>("SeedText");
    is.Stored<&GenerationResultsPanel::_averageText>("AverageText");
    is.Stored<&GenerationResultsPanel::_iterations>("Iterations");
    is.Stored<&GenerationResultsPanel::_found>("Found");
    is.Stored<&GenerationResultsPanel::_start>("Start");
    is.Stored<&GenerationResultsPanel::_stop>("Stop");
    is.Stored<&GenerationResultsPanel::_keepValid>("KeepValid");
    is.Stored<&GenerationResultsPanel::_clear>("Clear");
}
DESCRIBE(SeedGenerationWidget) {
    is.A<ListViewComponent<SearchRow>>();
    is.Stored<&SeedGenerationWidget::_boardId>("BoardId");
    is.Stored<&SeedGenerationWidget::_bar>("Bar");
    is.Stored<&SeedGenerationWidget::_barLook>("BarLook");
    is.Stored<&SeedGenerationWidget::_chosen>("Chosen");
    is.Stored<&SeedGenerationWidget::_remove>("Remove");
}
DESCRIBE(SearchesPanel) {
    is.A<Component>();
    is.Injected<&SearchesPanel::_seeds>();
    is.Stored<&SearchesPanel::_searches>("Searches");
    is.Stored<&SearchesPanel::_results>("Results");
    is.Stored<&SearchesPanel::_close>("Close");
}
DESCRIBE(SeedWidgetPanel) {
    is.A<Component>();
    is.Injected<&SeedWidgetPanel::_editor, &SeedWidgetPanel::_seeds>();
    is.Stored<&SeedWidgetPanel::_searches>("Searches");
    is.Stored<&SeedWidgetPanel::_page>("Page");
}
DESCRIBE(SeedsPanel) {
    is.A<SeedList>();
    is.Stored<&SeedsPanel::_firstTab>("FirstTab");
    is.Stored<&SeedsPanel::_asksBeforeDeleting>("AsksBeforeDeleting");
    is.Stored<&SeedsPanel::_deleteAll>("DeleteAll");
    // The stored name differs from the member's name, so look for both when you rename either.
    is.Stored<&SeedsPanel::_rateUnrated>("RateOldOnes");
    is.Stored<&SeedsPanel::_seedsToGenerate>("SeedsToGenerate");
    is.Stored<&SeedsPanel::_simulationsCount>("SimulationsCount");
    is.Stored<&SeedsPanel::_targetWinrate>("TargetWinrate");
    is.Stored<&SeedsPanel::_threshold>("Threshold");
    is.Stored<&SeedsPanel::_timeout>("Timeout");
    is.Stored<&SeedsPanel::_start>("Start");
    is.Stored<&SeedsPanel::_found>("Found");
    is.Stored<&SeedsPanel::_searches>("Searches");
}
DESCRIBE(BotSettingsPanel) {
    is.A<EditorPanel>();
    is.Stored<&BotSettingsPanel::_depthSlider>("DepthSlider");
    is.Stored<&BotSettingsPanel::_depthText>("DepthText");
    is.Stored<&BotSettingsPanel::_smart>("Smart");
    is.Stored<&BotSettingsPanel::_average>("Average");
    is.Stored<&BotSettingsPanel::_dumb>("Dumb");
    is.Stored<&BotSettingsPanel::_smartBotDepth>("SmartBotDepth");
    is.Stored<&BotSettingsPanel::_averageBotDepth>("AverageBotDepth");
    is.Stored<&BotSettingsPanel::_dumbBotDepth>("DumbBotDepth");
}

namespace {

/// Formats a share from 0 to 1, for example as "46.20%".
std::string ToPercent(double share) { return fmt::format("{:.2f}%", std::round(share * 10000) / 100); }

// Compares seed numbers only: a seed with another win rate still counts as held.
bool Holds(const std::vector<SeedData>& seeds, int32_t seed) { return Contains(seeds, seed, &SeedData::Seed); }

}  // namespace

// ---- Lists of seeds ------------------------------------------------------------------------------------------------

Task<> SeedPanelItem::OnInitialize(CancelToken) {
    _value->Text = std::to_string(Model.Seed.Seed);
    _winrate->Text = Model.IsRated ? ToPercent(Model.Seed.Winrate) : "?";
    // An empty `IsValid` means that the list has no target range, so the win rate gets neither
    // look.
    _winrateLook->SetState(!Model.IsValid ? "" : *Model.IsValid ? "valid" : "invalid");
    _ratingLook->SetState(Model.RatingLook);
    if (_keptLook) _keptLook->SetState(Model.IsKept ? "kept" : "");
    // The index of a button is cast to the action, so the order of the buttons must match
    // `SeedAction`. A template with fewer buttons just lacks the last actions.
    for (size_t action = 0; action < _buttons.size(); ++action)
        Keep(_buttons[action]->OnClick.Listen([this, action] { Model.Do(static_cast<SeedAction>(action)); }));
    return Done();
}

/// Updates the rows at most four times a second, since a search may find hundreds of seeds in that time.
void SeedList::OnUpdate() {
    constexpr double Interval = 0.25;
    const Progress search = Search();
    if (!search) return;
    const std::tuple now{search->GeneratedSeeds().size(), search->ValidCount(), search->IsBusy()};
    // The flag stays set until the rows are shown, so a change within the interval is delayed but
    // not lost. With rows shown at 10.00 s, a change at 10.10 s appears in the first frame from
    // 10.25 s on. Unscaled time keeps this independent of the game speed.
    _areRowsOutdated |= std::exchange(_shown, now) != now;
    if (_areRowsOutdated && Current<Loop>().UnscaledTime() >= _shownAt + Interval) ShowRows();
}

void SeedList::ShowRows() {
    constexpr size_t MaxRows = 200;
    _areRowsOutdated = false;
    _shownAt = Current<Loop>().UnscaledTime();
    std::vector<SeedRow> rows = Rows();
    // The rows are cut after `Rows` has ordered them, so the ones at the end are dropped.
    if (rows.size() > MaxRows) rows.resize(MaxRows);
    for (SeedRow& row : rows) {
        // The seed being rated is tested first, since the search may be busy because of that very
        // rating.
        row.RatingLook = _seedBeingRated == row.Seed.Seed ? "rated" : Search()->IsBusy() ? "locked" : "";
        // The seed is captured by value, so the button still acts on the right one after the list
        // behind it has changed.
        row.Do = [this, seed = row.Seed](SeedAction action) { Do(action, seed); };
    }
    _rows->Spawn(rows).Forget();
}

void SeedList::Do(SeedAction action, SeedData seed) {
    switch (action) {
        case SeedAction::Play:
        case SeedAction::PlayBot: return Play(seed.Seed, action == SeedAction::PlayBot);
        case SeedAction::RateAgain: return Editor->Report(RateAgain(seed.Seed), "Not rated").Forget();
        case SeedAction::Move: return Move(seed);
    }
}

/// Plays the board with this seed. The bot's speed is set so that designers can follow it, and stays so for later
/// games.
void SeedList::Play(int32_t seed, bool isBot) {
    constexpr double TurnPeriod = 1.5;
    BoardConfig board = *Search()->Model;
    // The copy gets this seed alone, so the game cannot pick another one, and the seeds of the
    // real board stay as they are.
    board.Seeds = {{seed, 0}};
    if (isBot) Editor->BotSettings.TurnPeriod = TurnPeriod;
    Editor->PlayBoard(std::move(board), isBot);
}

Task<> SeedList::RateAgain(int32_t seed) {
    // Held for the whole rating, so that the result goes to this search even if the panel shows
    // another one by then.
    const Progress search = Search();
    if (search->IsBusy()) co_return;
    // Runs on every way out, including exceptions, so a row cannot stay marked as being rated.
    const Finally end([this] {
        _seedBeingRated.reset();
        _areRowsOutdated = true;
    });
    _seedBeingRated = seed;
    const auto rated = co_await Seeds->RateAgain(search, Editor->BotSettings, seed);
    if (!rated) co_return;
    // Outdated win rates are cleared before the new one is stored, so that the new one is not
    // cleared with them.
    Editor->ClearOutdatedWinrates(search->Model);
    search->UpdateSeed(*rated);
    // The search and the board hold separate copies of a seed. If the board does not store this
    // one, nothing changes here.
    for (SeedData& stored : search->Model->Seeds) {
        if (stored.Seed == seed) stored = *rated;
    }
}

// ---- Searches ------------------------------------------------------------------------------------------------------

void GenerationResultsPanel::Show(Progress search) {
    // `SeedsPanel` calls this in every frame, so the same search must not cause new rows each
    // time.
    if (_search == search) return;
    _search = std::move(search);
    Refresh();
}

void GenerationResultsPanel::OnCreated() {
    // The actions read `_search` when clicked, not now, so they follow the search that is shown at
    // that moment.
    const auto listen = [this](const Link<Button>& button, std::function<void()> act) {
        _clicks.push_back(button->OnClick.Listen(std::move(act)));
    };
    listen(_start, [this] { Seeds->StartSeedGeneration(_search->Model); });
    listen(_stop, [this] { _search->Stop(); });
    listen(_clear, [this] { _search->ClearSeeds(); });
    listen(_keepValid, [this] {
        // Works on a copy, so the seeds outside the target range stay in the results.
        std::vector<SeedData> valid = _search->GeneratedSeeds();
        std::erase_if(valid, [this](SeedData seed) { return !_search->Settings.WinrateIsValid(seed.Winrate); });
        Store(std::move(valid));
    });
}

void GenerationResultsPanel::OnUpdate() {
    // Comes before the rows are checked, so that they can reflect the update in the same frame.
    if (_search) _search->UpdateVersion();
    SeedList::OnUpdate();
    if (!_search) return;
    const auto show = [](Label& label, ProgressBar& bar, const char* name, int done, int all) {
        label.Text = fmt::format("{}: {} / {}", name, done, all);
        // A goal of zero gives an empty bar instead of a division by zero, and 120 of 100 gives a
        // full one.
        bar.SetValue(all > 0 ? std::min(static_cast<float>(done) / static_cast<float>(all), 1.0f) : 0);
    };
    const SeedGenerationSettings& settings = _search->Settings;
    show(*_iterationText, *_iterations, "Iteration", _search->CurrentIterationCount, settings.SimulationsCount);
    show(*_seedText, *_found, "Seed", _search->ValidCount(), settings.SeedsToGenerate);

    double sum = 0;
    int count = 0;
    for (const SeedData& seed : _search->GeneratedSeeds()) {
        sum += seed.Winrate;
        // A win rate of zero does not count towards the divisor: 0.4, 0.6 and 0 give 1.0 / 2,
        // shown as "50.00%".
        count += seed.Winrate > 0;
    }
    const std::string& failure = _search->Failure;
    // The reason for a failed search takes the place of the average.
    _averageText->Text = failure.empty() ? "Avg. WR: " + ToPercent(count > 0 ? sum / count : 0) : failure;

    _start->Owner().SetActive(!_search->IsBusy());
    _stop->Owner().SetActive(_search->IsBusy());
    _clear->IsInteractable = !_search->IsBusy();
}

std::vector<SeedRow> GenerationResultsPanel::Rows() const {
    const SharedBoard board = StoredBoard();
    std::vector<SeedRow> rows;
    for (const SeedData& seed : _search->GeneratedSeeds()) {
        rows.push_back({.Seed = seed,
                        .IsValid = _search->Settings.WinrateIsValid(seed.Winrate),
                        .IsKept = Holds(board->Seeds, seed.Seed)});
    }
    // Pairs compare validity first and the win rate second, both descending. A valid 0.45 thus
    // comes before an invalid 0.9, and valid seeds are the last to be cut by the row limit. Equal
    // rows keep the order in which they were found.
    std::ranges::stable_sort(rows, std::greater(),
                             [](const SeedRow& row) { return std::pair(row.IsValid, row.Seed.Winrate); });
    return rows;
}

/// Returns the board to which seeds are added. This is the open board if it is the same level, loaded again since the
/// search began, or a copy of the built-in level. Otherwise, it is the board of the search.
SharedBoard GenerationResultsPanel::StoredBoard() const {
    const SharedBoard &own = _search->Model, &open = Editor->Model();
    // The test of `LevelID` keeps two boards without a name from counting as the same level. The
    // rules may still differ here, which `Keep` handles.
    const bool isSame = own->LevelID && own->LevelID == open->LevelID && own->GroupID == open->GroupID;
    const bool isCopy = own->GroupID == AssetsLevelLoader::GROUP_ID && HaveEqualRules(*own, *open);
    return isSame || isCopy ? open : own;
}

/// Adds seeds to the board, and saves it if `_writesBoards` is set. If that fails, the board gets no seeds. A board
/// that is not open may have been changed on the server: it is loaded from there, so that only its seeds change.
Task<> GenerationResultsPanel::Keep(std::vector<SeedData> seeds) {
    // Chosen once, before anything is awaited, since the designer may open another board in the
    // meantime.
    const SharedBoard board = StoredBoard();
    // Also ends here for an empty list, as when "keep valid" finds no valid seed.
    if (std::ranges::all_of(seeds, [&](const SeedData& seed) { return Holds(board->Seeds, seed.Seed); })) co_return;
    Editor->ClearOutdatedWinrates(board);
    const bool isOpen = board == Editor->Model();
    const bool hasNameOnServer = board->LevelID && board->GroupID != AssetsLevelLoader::GROUP_ID;
    const std::string groupId = board->GroupID.value_or(""), levelId = board->LevelID.value_or("");
    // The seeds go into a copy first, so a failed save leaves the board itself untouched.
    SharedBoard saved = std::make_shared<BoardConfig>(*board);
    if (_writesBoards && hasNameOnServer && !isOpen) saved = co_await _loader->LoadLevel(groupId, levelId);
    // Compared after loading, because the level on the server may have other rules than the one
    // searched. A win rate measured under other rules says nothing about this board, so the seed
    // is stored without one.
    if (!HaveEqualRules(*saved, *_search->Model)) {
        for (SeedData& seed : seeds) seed.Winrate = Unrated;
    }
    const auto add = [&seeds](BoardConfig& to) {
        for (const SeedData& seed : seeds) {
            // A seed that is already there keeps its stored win rate, and one that occurs twice in
            // the list is added once.
            if (!Holds(to.Seeds, seed.Seed)) to.Seeds.push_back(seed);
        }
    };
    add(*saved);
    if (_writesBoards && !hasNameOnServer) co_return AskForName(board, add);
    if (_writesBoards) {
        // The panel may be destroyed while the save is running. The question then counts as
        // answered with no.
        const auto ask = [self = Link(this)](std::string question) {
            return self ? self->Editor->Ask(std::move(question)) : Done(false);
        };
        // The editor's saved state belongs to the open board, so for another board none is passed.
        const auto opened = isOpen ? std::optional(Editor->Saved()) : std::nullopt;
        if (!co_await _storage->Save(saved, groupId, levelId, ask, "1", opened)) co_return;
    }
    // Reached only when the save succeeded or was not wanted. Duplicates are checked again, since
    // the board may have changed during the wait.
    add(*board);
    if (_writesBoards)
        Editor->OnSaved(board, *saved);
    else
        Editor->OnRefresh();
}

/// Adds the seeds to a board that has no name on the server yet, and opens the page on which the designer saves both.
void GenerationResultsPanel::AskForName(const SharedBoard& board, const std::function<void(BoardConfig&)>& add) {
    // The page saves the open board, so seeds added to another one would not be stored. `Store`
    // reports the exception as "Not saved".
    if (board != Editor->Model())
        throw std::runtime_error("the frame must be saved under a new name, but is no longer open");
    add(*board);
    if (!Editor->IsInUse(EditorSign::Save)) Editor->Press(EditorSign::Save);
    Editor->ShowMessage("Enter a name for the level. Its seeds are saved with it");
}

Task<> SeedGenerationWidget::OnInitialize(CancelToken) {
    // `_chosen` and `_remove` are optional, so one widget class serves both lists of searches.
    if (_chosen) _chosen->SetActive(Model.IsChosen);
    Keep(Owner().Get<Button>()->OnClick.Listen([this] { Model.Open(); }));
    if (_remove) {
        // Rows from `SeedWidgetPanel` have no `Remove` function. They are never chosen, so this
        // also hides the button that would call it.
        _remove->Owner().SetActive(Model.IsChosen);
        Keep(_remove->OnClick.Listen([this] { Model.Remove(); }));
    }
    return Done();
}

void SeedGenerationWidget::OnUpdate() {
    if (!Model.Search) return;
    const std::string name = Model.Search->Model->LevelID.value_or("New");
    // The label is written only when the name changes, for example from "New" to the ID once the
    // level has one.
    if (std::exchange(_name, name) != name) ShowName(*_boardId, name);
    // At least 1, to avoid a division by zero. With 3 valid seeds of 12 needed, the bar stands at
    // 0.25.
    const int needed = std::max(Model.Search->Settings.SeedsToGenerate, 1);
    const float progress = static_cast<float>(Model.Search->ValidCount()) / static_cast<float>(needed);
    _bar->SetValue(std::min(progress, 1.0f));
    const std::string look = progress >= 1 ? "done" : "";
    if (_barLook->State() != look) _barLook->SetState(look);
}

void SearchesPanel::OnCreated() {
    _click = _close->OnClick.Listen([this] { Owner().SetActive(false); });
}

void SearchesPanel::Open(SeedGenerationManager::Progress search) {
    _open = std::move(search);
    // Makes the next update build the rows again, even if only the chosen search has changed.
    _shown.reset();
    Owner().SetActive(true);
}

void SearchesPanel::OnUpdate() {
    const auto& searches = _seeds->GenerationSeedProgresses();
    if (searches.empty()) return Owner().SetActive(false);
    // An empty `_shown` differs from any list, so the rows are always built after `Open` or
    // `OnEnabled`.
    if (_shown == searches) return;
    _shown = searches;
    // If the open search was removed, the first remaining one takes its place. The list is not
    // empty here.
    if (!Contains(searches, _open)) _open = searches.front();
    std::vector<SearchRow> rows;
    for (const auto& search : searches) {
        rows.push_back({search, search == _open, [this, search] { Open(search); },
                        [this, search] { _seeds->RemoveGenerationSeedProgress(search); }});
    }
    _searches->Spawn(rows).Forget();
    _results->Show(_open);
}

void SeedWidgetPanel::OnUpdate() {
    std::vector<SeedGenerationManager::Progress> running = _seeds->GenerationSeedProgresses();
    // A search leaves this list as soon as it is no longer busy, but stays in `SearchesPanel`
    // until it is removed.
    std::erase_if(running, [](const auto& search) { return !search->IsBusy(); });
    if (running == _shown) return;
    _shown = running;
    std::vector<SearchRow> rows;
    for (const auto& search : running) {
        const auto open = [this, search] {
            // The seeds page must be open first, because the page with the searches is shown on
            // it.
            if (!_editor->IsInUse(EditorSign::Seeds)) _editor->Press(EditorSign::Seeds);
            _page->Open(search);
        };
        rows.push_back({.Search = search, .Open = open});
    }
    _searches->Spawn(rows).Forget();
}

// ---- The seeds page ------------------------------------------------------------------------------------------------

void SeedsPanel::OnCreated() {
    _clicks.push_back(_start->OnClick.Listen([this] { Start(); }));
    _clicks.push_back(_deleteAll->OnClick.Listen([this] { ClearSeeds().Forget(); }));
    _clicks.push_back(_rateUnrated->OnClick.Listen([this] { Editor->Report(RateUnrated(), "Not rated").Forget(); }));
}

void SeedsPanel::OnEnabled() {
    SeedList::OnEnabled();
    // The searches come up with the page if there are any; otherwise the designer sees the stored
    // seeds.
    _searches->Owner().SetActive(!Seeds->GenerationSeedProgresses().empty());
}

/// Fills the fields with the settings of the board's last search. Not called when the designer returns from playing a
/// seed, so that their input is kept.
void SeedsPanel::ShowSettings(const SeedGenerationSettings& settings) {
    _firstTab->Set(true);
    _seedsToGenerate->Set(std::to_string(settings.SeedsToGenerate));
    _simulationsCount->Set(std::to_string(settings.SimulationsCount));
    // Shares are shown as percentages without trailing zeros: 0.45 becomes "45". `ReadSettings`
    // divides by 100 again.
    _targetWinrate->Set(fmt::format("{:g}", settings.TargetWinrate * 100));
    _threshold->Set(fmt::format("{:g}", settings.Threshold * 100));
    _timeout->Set(std::to_string(settings.Timeout));
}

/// Applies the settings in the fields, if all are valid, to searches that start from now on and to the rating of the
/// seeds found so far.
void SeedsPanel::OnUpdate() {
    SeedList::OnUpdate();
    const Progress search = Search();
    // Must come before the fields are read. Otherwise, the input for the previous board would be
    // applied to this one.
    if (std::exchange(_settingsBoard, search->Model) != search->Model) ShowSettings(search->Settings);
    SeedGenerationSettings settings;
    if (!ReadSettings(settings)) {
        Seeds->SetSettings(settings, Editor->BotSettings);
        // A running search keeps the settings with which it was started.
        if (!search->IsBusy()) search->Settings = settings;
    }
    _start->IsInteractable = _rateUnrated->IsInteractable = !search->IsBusy();
    _deleteAll->IsInteractable = !Editor->Model()->Seeds.empty();
    _rateUnrated->Owner().SetActive(std::ranges::any_of(Rows(), std::logical_not(), &SeedRow::IsRated));
    _found->Show(search);
}

SeedList::Progress SeedsPanel::Search() const {
    const SharedBoard& board = Editor->Model();
    if (const Progress search = Seeds->Find(board)) return search;
    // The placeholder is kept until the board changes or a search is found. A new one in each call
    // would lose its settings and ratings, and would make `_found` rebuild its rows in every
    // frame. Thanks to it, the result here is never null.
    if (!_own || _own->Model != board) _own = std::make_shared<GenerationSeedProgress>(board);
    return _own;
}

std::vector<SeedRow> SeedsPanel::Rows() const {
    std::vector<SeedRow> rows;
    const bool areOutdated = Editor->AreWinratesOutdated();
    for (const SeedData& seed : Editor->Model()->Seeds)
        rows.push_back({.Seed = seed, .IsRated = !areOutdated && seed.Winrate >= 0});
    return rows;
}

/// Rates all seeds without a valid win rate, one after another, as long as their board is open.
Task<> SeedsPanel::RateUnrated() {
    const SharedBoard board = Editor->Model();
    // The rows are a snapshot, so ratings can write to the board's seeds during the loop. If the
    // search is busy when a seed's turn comes, `RateAgain` returns at once and that seed stays
    // unrated.
    for (const SeedRow& row : Rows()) {
        if (!row.IsRated && board == Editor->Model()) co_await RateAgain(row.Seed.Seed);
    }
}

Task<> SeedsPanel::Delete(int32_t seed) {
    if (_asksBeforeDeleting->IsOn() && !co_await Editor->Ask("Delete seed?")) co_return;
    Editor->Change([seed](BoardConfig& board) {
        // The seed is looked up after the answer, not before, since the list may have changed
        // while the question was open. If it is gone, nothing is erased.
        const auto found = std::ranges::find(board.Seeds, seed, &SeedData::Seed);
        if (found != board.Seeds.end()) board.Seeds.erase(found);
    });
}

Task<> SeedsPanel::ClearSeeds() {
    if (_asksBeforeDeleting->IsOn() && !co_await Editor->Ask("Delete ALL seeds?")) co_return;
    Editor->Change([](BoardConfig& board) { board.Seeds.clear(); });
}

/// Reads the settings from the fields. Returns the first field with an invalid value, or null.
TextInput* SeedsPanel::ReadSettings(SeedGenerationSettings& settings) const {
    constexpr int MaxGames = 1'000'000;
    TextInput* wrong = nullptr;
    const auto read = [&wrong]<class T>(const Link<TextInput>& input, T& value) {
        // Reading goes on after an error, but only the first wrong field is remembered, so that
        // the designer is sent to the topmost one.
        if (!ReadNumber(input->Value(), value) && !wrong) wrong = input.Get();
    };
    const auto readShare = [&](const Link<TextInput>& input, float& share) {
        read(input, share);
        // Converts before the check: 45 becomes 0.45 and passes, while 120 becomes 1.2 and marks
        // the field as wrong.
        share /= 100;
        if ((share < 0 || share > 1) && !wrong) wrong = input.Get();
    };
    read(_seedsToGenerate, settings.SeedsToGenerate);
    read(_simulationsCount, settings.SimulationsCount);
    readShare(_targetWinrate, settings.TargetWinrate);
    readShare(_threshold, settings.Threshold);
    read(_timeout, settings.Timeout);
    // A larger number is lowered without an error: 2,000,000 becomes 1,000,000.
    settings.SimulationsCount = std::min(settings.SimulationsCount, MaxGames);
    return wrong;
}

void SeedsPanel::Start() {
    // These settings serve only to find a wrong field. The search itself gets those that
    // `OnUpdate` has passed to `Seeds`.
    SeedGenerationSettings settings;
    if (TextInput* wrong = ReadSettings(settings)) {
        Editor->ShowMessage("The search needs numbers in all fields, and win rates from 0 to 100", true);
        return wrong->BeginEdit();
    }
    // The page with the searches opens only if a search was returned.
    if (const Progress search = Seeds->StartSeedGeneration(Editor->Model())) _searches->Open(search);
}

// ---- The bot -------------------------------------------------------------------------------------------------------

void BotSettingsPanel::OnCreated() {
    _listening.push_back(_depthSlider->OnChanged.Listen([this](float value) {
        // Fractions are cut off, so 3.9 gives a depth of 3. `Refresh` then moves the slider to the
        // whole number.
        Editor->BotSettings.MaxDepth = static_cast<int>(value);
        Refresh();
    }));
    const auto offer = [this](const Link<Button>& button, int depth) {
        _listening.push_back(button->OnClick.Listen([this, depth] {
            // Replaces all settings of the bot, not just the depth, so a turn period set by
            // `SeedList::Play` returns to its default.
            Editor->BotSettings = {.MaxDepth = depth};
            Refresh();
        }));
    };
    offer(_smart, _smartBotDepth);
    offer(_average, _averageBotDepth);
    offer(_dumb, _dumbBotDepth);
}

void BotSettingsPanel::Refresh() {
    const int depth = Editor->BotSettings.MaxDepth;
    // A change that raised `OnChanged` would call the slider's listener, which calls this method
    // again.
    _depthSlider->SetSilently(static_cast<float>(depth));
    _depthText->Text = std::to_string(depth);
}

}  // namespace Game
