/*
 * Checks sound on three levels: a single PlaySound component with a fake audio manager, the
 * launched game through the voices that its Sounds service reports, and whole game flows whose
 * sounds are recorded. The recorder runs in the Render phase, compares the voices with those of
 * its previous run and appends the names of the new ones. A test calls TakeSounds to empty the
 * record, does one thing, lets the game run for a while and compares what was added. The place of
 * that first call thus decides which sounds count.
 */
#include "Core/Sound/FakeAudioManager.h"
#include "Engine/Assets/Template.h"
#include "Game/Adverts/PracticeAdverts.h"
#include "Game/AngryGuest/AngryGuestManager.h"
#include "Game/Board/Boards.h"
#include "Game/GameFixture.h"
#include "Game/Leagues/LeaguesWindows.h"
#include "Game/Offers/OfferManager.h"
#include "Game/Sounds/Sounds.h"
#include "Game/Store/PracticeStore.h"

using namespace Game;

namespace {

class SoundsTest : public testing::Test {
protected:
    // The fake has to be bound before the container is set up and used, so that the PlaySound
    // built by the test reports to it instead of to real audio.
    SoundsTest() {
        container->BindExternal<IAudioManager>(audio);
        ContainerContext::Setup(container);
    }
    ~SoundsTest() override { container->Dispose(); }

    // Declared before the container and therefore destroyed after it, because the container is
    // bound to this object.
    FakeAudioManager audio;
    const std::shared_ptr<Container> container = Container::Create();
};

TEST_F(SoundsTest, PlaySoundReactsToClicksAndAnimationEvents) {
    const JsonTree json = JsonTree::parse(R"({ "name": "Bell", "components": {
        "Button": {}, "PlaySound": { "SoundReference": "audio/tab", "Event": "rings" } } })");
    SceneObject& bell = Template(json).Instantiate(nullptr, container.get());
    bell.Get<Button>()->OnClick();
    // The component listens for "rings", so of these two events the first plays the sound and
    // "swings" does not. Together with the click this makes two entries.
    RaiseAnimationEvents(bell, std::vector<std::string>{"rings", "swings"});
    EXPECT_THAT(audio.played, ElementsAre("audio/tab", "audio/tab"));
}

/// Starts the whole game and checks which sounds are really playing.
TEST(GameSoundTest, LevelPlaysMusicAndEffects) {
    Context::Get().Set(std::make_shared<Display>(Display::Kind::Nothing, Vector2{1080, 1920}, ""));
    const LogLines log;
    Launch().Forget();
    RunFor(3);
    // Clips are compared by identity, which relies on Load returning the same object for the same
    // address. A muted voice does not count as playing.
    const auto isPlaying = [](const std::string& sound) {
        const auto clip = Current<Assets>().Load<SoundClip>("sound/" + sound);
        return std::ranges::any_of(Current<Sounds>().Playing(),
                                   [&](const auto& voice) { return voice->Clip() == clip && !voice->IsMuted; });
    };
    EXPECT_TRUE(isPlaying("music/level"));
    EXPECT_TRUE(isPlaying("effects/ambience-kitchen"));
    // PlayAudio takes a reference such as "audio/level-won", while the clip that has to sound lies
    // at "sound/effects/level-won". The check therefore covers the mapping between the two as
    // well.
    PlayAudio("audio/level-won");
    EXPECT_TRUE(isPlaying("effects/level-won"));
    PlayAudio("audio/lock-open");
    EXPECT_TRUE(isPlaying("effects/lock-open"));
    auto& container = *Current<RootContainer>().container;
    // The amount of -1 takes one piece away, and it is this spending that has to be heard.
    container.Resolve<ItemManager>().Apply({{ConsumablePack(container.Resolve<GameItemConfig>().Hard, -1)}, "test"});
    EXPECT_TRUE(isPlaying("effects/gems-spent"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// Records which sounds start, except those of the buttons that are pressed on the way.
class GameplaySoundsTest : public GameFixture {
protected:
    // Fills the map from clips to names before the recording starts, because RecordSounds looks
    // clips up with at(), which throws for an unknown one. A name is what follows the last slash:
    // "sound/effects/level-won" becomes "level-won". Clips in different folders with the same last
    // part could not be told apart.
    GameplaySoundsTest() {
        DisableEvents();
        for (const Assets::Entry* file : Current<Assets>().Under("sound/"))
            _names[Current<Assets>().Load<SoundClip>(file->address)] =
                file->address.substr(file->address.rfind('/') + 1);
        _everyFrame = Current<Loop>().Every(Phase::Render, [this] { RecordSounds(); });
    }
    // Returns the sounds that started since the previous call and leaves the record empty, so two
    // calls in a row don't report a sound twice.
    std::vector<std::string> TakeSounds() { return std::exchange(_heard, {}); }
    // Tells what can be heard right now: voices that are over or muted don't count. TakeSounds
    // differs in this, as it also lists voices that started muted.
    bool IsPlaying(const std::string& name) const {
        return std::ranges::any_of(Current<Sounds>().Playing(), [&](const auto& voice) {
            return !voice->IsOver() && !voice->IsMuted && _names.at(voice->Clip()) == name;
        });
    }
    const LogLines log;

private:
    // A voice is new if it was not in the list of the previous run. Voices are compared rather
    // than clips, so a clip that starts twice in two voices is recorded twice, while music that
    // goes on is recorded once. A voice that starts and ends between two runs is not noticed.
    void RecordSounds() {
        const auto& playing = Current<Sounds>().Playing();
        for (const auto& voice : playing) {
            const std::string& name = _names.at(voice->Clip());
            if (!Contains(_last, voice) && !name.starts_with("button-")) _heard.push_back(name);
        }
        // Updated after the loop, which needs the old list. Holding shared pointers also keeps the
        // finished voices in memory, so a new voice can't get the address of an old one and be
        // taken for it.
        _last = playing;
    }
    std::map<std::shared_ptr<SoundClip>, std::string> _names;
    std::vector<std::shared_ptr<Voice>> _last;
    std::vector<std::string> _heard;
    // Declared last and so destroyed first, while the containers that the callback writes to still
    // exist.
    Handle _everyFrame;
};

/// From the first tap to the third star, no sound may be missing, late or played twice.
TEST_F(GameplaySoundsTest, WonLevelPlaysAllSoundsInOrder) {
    Start(30);
    // The row has three equal blocks and the tray asks for nothing else, so the third tap wins the
    // level.
    Service<LevelStarter>().Play({.Index = 30, .Boards = {Read({"000"}, {Tray({0})})}});
    RunFor(3);
    // Drops the sounds of the level's start.
    TakeSounds();
    std::vector<std::string> phrase;
    for (int x = 0; x < 3; ++x) {
        TapAt(ViewOf(*CurrentBoard()).BlockAt({x, 0})->Owner());
        // So soon after the tap, its own sound has to be there and no other. What follows goes
        // into the phrase, and the last tap gets 4 seconds instead of 0.7 for the merge, the guest
        // and the stars.
        RunFor(0.04);
        EXPECT_THAT(TakeSounds(), ElementsAre(testing::StartsWith("block-tap")));
        RunFor(x < 2 ? 0.7 : 4);
        for (std::string& sound : TakeSounds()) phrase.push_back(std::move(sound));
    }
    // The order is judged up to the third star, so everything from there on is cut off. A missing
    // star fails the test before the iterator is used.
    const auto end = std::ranges::find(phrase, "star-3");
    ASSERT_NE(end, phrase.end());
    phrase.erase(end, phrase.end());
    std::erase_if(phrase, [](const std::string& sound) { return sound.starts_with("fly-off"); });
    EXPECT_THAT(phrase, ElementsAre("hand-land-1", "hand-land-2", "hand-land-3", "merge-1", "dish-plate-1",
                                    testing::StartsWith("guest-happy"), "level-won", "star-1", "star-2"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GameplaySoundsTest, MechanicsPlayTheirSoundsOnce) {
    // The ice in column 1 is hit by taking its neighbours in columns 0 and 2, which first cracks
    // and then breaks it. The rubber joins columns 3 and 4. The tunnel in column 5 pushes a block
    // into column 6 when that one is taken.
    BoardConfig config = Read({"01234.5"}, {Tray({0, 1})});
    config.Mechanics = {Mechanic(MechanicType::Ice, {1, 0}), Mechanic(MechanicType::Rubber, {3, 0}),
                        Mechanic(MechanicType::Rubber, {4, 0}), Mechanic(MechanicType::TunnelRight, {5, 0})};
    config.Mechanics[2].MainCellPosition = {3, 0};
    config.Mechanics[3].Size = 3;
    config.LevelBlocks = {BlockType::Block0};
    Start(30);
    Service<LevelStarter>().Play({.Index = 30, .Boards = {config}});
    RunFor(3);
    for (const auto& [column, sound] : std::initializer_list<std::pair<int, const char*>>{
             {0, "ice-crack"}, {2, "ice-break"}, {3, "rubber-snap"}, {6, "tunnel-pop"}}) {
        // Removes what the start of the level or the previous tap has left, so that a sound is
        // counted for the tap that caused it.
        TakeSounds();
        const BlockView* block = ViewOf(*CurrentBoard()).BlockAt({column, 0});
        ASSERT_TRUE(block) << sound;
        TapAt(block->Owner());
        RunFor(1.5);
        // Other sounds may be heard as well, but exactly one may start with this name.
        EXPECT_THAT(TakeSounds(), testing::Contains(testing::StartsWith(sound)).Times(1));
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GameplaySoundsTest, EachResultOfASeasonHasItsOwnSound) {
    Start(5);
    // Each row has the window's template, its look and the sound expected. The first two rows
    // share a template, so there the look alone has to make the difference.
    const std::tuple<const char*, const char*, const char*> ends[] = {
        {"leagues/cup", "position_1", "season-place-1"},
        {"leagues/cup", "position_3", "season-place-3"},
        {"leagues/season-upgrade", "Silver1", "league-up"},
        {"leagues/season-stay", "Silver1", "league-stay"},
        {"leagues/season-downgrade", "Bronze1", "league-down"}};
    for (const auto& [window, look, sound] : ends) {
        // Also drops the sounds of closing the previous window, which would break the exact
        // comparison below.
        TakeSounds();
        const auto end = std::make_shared<LeaguesRewardsWindowModel>(Packs(), look, window);
        Service<WindowManager>().ShowInstant(end);
        RunFor(1);
        EXPECT_THAT(TakeSounds(), ElementsAre(sound)) << "The result should play its own sound and no others";
        Service<WindowManager>().Hide(*end);
        RunFor(1);
    }
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GameplaySoundsTest, AngryGuestHasSoundsAndChangesTheMusicOfLevels) {
    Start(20);
    MoveClock(2 * 86400);
    ComeHome();
    CloseAll();
    // There must be a guest by now, two days after the start, since front() needs a list that is
    // not empty.
    const auto guest = Service<AngryGuestManager>().AngryGuests().front();
    TakeSounds();
    guest->ShowStage("test");
    RunFor(1);
    EXPECT_THAT(TakeSounds(), ElementsAre("angry-arrives"));
    ASSERT_TRUE(TapButton("Accept"));
    RunFor(1);
    EXPECT_THAT(TakeSounds(), testing::Contains("order-stamp").Times(1));
    Play(22);
    // Both halves matter: the contest's music has to play, and the usual music of levels must not
    // play along with it.
    EXPECT_TRUE(IsPlaying("contest") && !IsPlaying("level"));
    ComeHome();
    EXPECT_TRUE(IsPlaying("home-street") && !IsPlaying("contest"));
    CloseAll();
    TakeSounds();
    guest->ShowStage("test");
    RunFor(1);
    // The hour passes while the stage is open, so the player has to hear the guest leave.
    MoveClock(3600);
    RunFor(2);
    EXPECT_THAT(TakeSounds(), testing::Contains("angry-leaves").Times(1));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

TEST_F(GameplaySoundsTest, FullPiggyBankPlaysItsSounds) {
    Start(9);
    ComeHome();
    // Twenty dispatched wins fill the bank without any level being played.
    for (int level = 0; level < 20; ++level) Service<EventDispatcher>().Dispatch(LevelEvent(LevelEvent::WIN, 9));
    TakeSounds();
    RunFor(4);
    EXPECT_THAT(TakeSounds(), testing::Contains("pig-full").Times(1));
    CloseAll();
    Service<OfferManager>().TryGet(Current<Assets>().Load<OfferConfig>("offers/piggy")->Reference())->Display("test");
    RunFor(1);
    TakeSounds();
    ASSERT_TRUE(TapButton("Buy"));
    RunFor(1);
    // The store still asks the player here, so the first tap on "Buy" may do no more than open its
    // question.
    EXPECT_THAT(TakeSounds(), ElementsAre("store-open"));
    // Takes the question away unanswered. From then on the store sells without asking, so the
    // second tap on "Buy" leads straight to the payment and the opening of the bank.
    Service<WindowManager>().Find(PracticeStoreModel::Class().name)->Destroy();
    RunFor(1);
    Service<PracticeStore>().AsksPlayer = false;
    TakeSounds();
    ASSERT_TRUE(TapButton("Buy"));
    RunFor(4);
    std::vector<std::string> heard = TakeSounds();
    // Closing windows are left out wherever they are heard. The order of the remaining sounds is
    // fixed.
    std::erase_if(heard, [](const std::string& name) { return name == "window-close"; });
    EXPECT_THAT(heard,
                ElementsAre("buy-done", "pig-open", "reward-shown", testing::StartsWith("gift-shake"), "gift-open"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

/// When the player leaves the advert, the music continues where it would be without it.
TEST_F(GameplaySoundsTest, AdvertReplacesTheMusic) {
    Start(9);
    TakeSounds();
    Service<PracticeAdverts>().Show(AdvertType::Rewarded, "unit", "test", false);
    // Three ticks have to be heard by now, and the level's music has to be silent. The film's own
    // music is checked a second later, after 4.5 seconds.
    RunFor(3.5);
    EXPECT_THAT(TakeSounds(), ElementsAre("window-open", "film-tick", "film-tick", "film-tick"));
    EXPECT_FALSE(IsPlaying("level"));
    RunFor(1);
    EXPECT_TRUE(IsPlaying("film"));
    ASSERT_TRUE(TapButton("Leave"));
    RunFor(1);
    EXPECT_TRUE(IsPlaying("level") && !IsPlaying("film"));
    EXPECT_THAT(log.errors, testing::IsEmpty());
}

}  // namespace
