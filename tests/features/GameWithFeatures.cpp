/*
 * Runs the game for tests on a clock that they control, and lets them restart it, press its
 * buttons and take pictures of it. The constructor sets up what outlasts a single game, such as
 * the clock, the SDK, the base scene and the sounds; Open() then builds a game on top of it, and
 * Close() takes that game down again. The helpers that play, touch or look for windows work on
 * this open game, so they need Open() to have succeeded. Nothing moves by itself: frames run by
 * Play() or RunFrame() carry animations, scripts and state changes forward, so a helper that
 * triggers something usually plays some seconds before the next step. The save file is the link
 * between one game and the next.
 */
#include "tests/features/GameWithFeatures.h"

#include "app/configs/Environment.h"
#include "app/configs/GameConfigs.h"
#include "app/economy/BoostersManager.h"
#include "app/economy/Consumables.h"
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "app/shop/Shop.h"
#include "app/storage/CommonStorage.h"
#include "app/time/TimeCheckManager.h"
#include "base/Text.h"
#include "developer/ScriptCommands.h"
#include "engine/app/AllowDroppedCompletions.h"
#include "engine/content/Json.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/PictureStrip.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/EventDispatcher.h"
#include "engine/input/Hand.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/FitWhole.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "features/common/EventButton.h"
#include "match3/screen/host/ContentSources.h"
#include "match3/screen/windows/WindowControls.h"
#include "match3/screen/windows/WindowFactories.h"
#include "match3/view/pieces/ObjectIconFactory.h"
#include "meta/home/Home.h"
#include "meta/home/LevelStart.h"
#include "meta/match3/Campaign.h"
#include "meta/match3/DodiMetaGame.h"
#include "meta/match3/Match3Progress.h"
#include "meta/match3/WinStreakManager.h"
#include "meta/quests/MetagameManager.h"
#include "sdk/RegisterSdk.h"
#include "sdk/native/FeskActivity.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "ui/tutorials/Tips.h"

#include <algorithm>
#include <cstdlib>
#include <iomanip>
#include <set>
#include <sstream>

using namespace Dodi;

// The configs have to be stored before the body runs, because Open() reads them from the member.
GameWithFeatures::GameWithFeatures(std::vector<std::string> configs, std::optional<int> maxGreetings)
    : configs(std::move(configs)) {
    // The same date each day, so that the same events run
    app.clock.SetUtcTicks(Base::DateTime(2026, 12, 23, 12).Ticks());
    // No window asks for the player's consent
    Modules::General::FeskActivity::Instance().isLocationInEeaOrUnknown = false;
    Modules::General::RegisterSdk(app.content);
    EnvironmentSettings::Instance().environmentType = EnvironmentType::Stage; // as for players, with ads
    MainManager::Register(app.content);
    RegisterFeatures(app.content);
    app.scenes.Create("Game");
    // This dispatcher lives in the scene that Close() keeps, so it serves every game that is
    // opened; ObstacleOf() asks it what lies at a point.
    app.scenes.Add("Touches").Add<Engine::EventDispatcher>();
    sounds.emplace(app.content.Load<Modules::Sound::AudioSourceWrapper>("SoundSource").get(), 24, true);
    Open();
    adLock.emplace(Modules::General::AdModule::Interstitial, "tests");
    // The test is for presence, so a limit of 0 is written as well. It is set after Open(), so the
    // first three seconds at home have already run with the config's own value.
    if (maxGreetings) Changeable<FeaturesConfig>().MaxPopupsChainCountAtTime = *maxGreetings;
}

// Does nothing without a game, which lets Open() call it the first time, too. Another scene on top
// is unloaded first, while the game it belongs to still exists.
void GameWithFeatures::Close() {
    if (!game) return;
    // Stays in force until the end of the method, so it covers the unloading of the scene as well
    // as the end of the game.
    const Engine::AllowDroppedCompletions allowDropped;
    if (Engine::Scene& activeScene = app.scenes.Active(); activeScene.name != "Game") {
        app.scenes.Unload(activeScene);
        app.scenes.SetActive(*app.scenes.Find("Game"));
        app.RunFrame(0); // removes the scene of the craft
    }
    // The reference is taken before the reset, because `ui` goes away with the game while its
    // object stays in the scene. Destroying that object at once keeps the next game's searches
    // from finding old buttons.
    Engine::SceneObject& uiRoot = game->ui.Object();
    game.reset();
    uiRoot.DestroyNow();
}

// The flush has to come before Close(), as the storage belongs to the game. Kill() closes the game
// beforehand, so in that case there is nothing to flush and the file keeps the text it was given.
void GameWithFeatures::Open() {
    if (game) game->storage.Flush(); // as when the player leaves the game
    Close();
    const FeatureSet gameFeatures = AllFeatures(configs);
    // `gameFeatures` is copied into both callbacks, so they stay valid even when they run after
    // this method has returned. `testFeatures` is read through `this` at the moment of the call,
    // and either of its functions may be empty.
    game.emplace(*sounds, FeatureSet{[this, gameFeatures](StorageManager& storage) {
                                         gameFeatures.registerStorageTypes(storage);
                                         if (testFeatures.registerStorageTypes)
                                             testFeatures.registerStorageTypes(storage);
                                     },
                                     [this, gameFeatures](MainManager& manager) {
                                         gameFeatures.addFeatures(manager);
                                         if (testFeatures.addFeatures) testFeatures.addFeatures(manager);
                                     }});
    // Boosters, first quest and name are settled before Start(), so that the first home screen
    // already finds them done.
    for (const auto& booster : game->boosters.Settings.InGameBoostersSettings)
        game->boosters.Unlock(booster.BoosterType); // without the windows that announce them
    if (!isNewcomer) SkipFirstCraft();
    // Without the window that asks for a name
    if (CommonSavedData::ProfileName().empty()) CommonSavedData::SetProfileName("Gardener");
    game->Start();
    // Gives the home screen about 60 frames to appear and to show its first news.
    Play(3);
}

// Acts on an untouched first room and nothing else. Once a quest is completed, reopening the game
// does not complete another one.
void GameWithFeatures::SkipFirstCraft() {
    RoomQuests& quests = game->meta.Quests();
    if (game->meta.CurrentRoomIndex() == 0 && quests.Completed().empty() && !quests.All().empty())
        quests.SetStatus(quests.All().front(), QuestStatus::Completed);
}

static std::string SaveFilePath(const Engine::Application& app) { return app.settings.dataFolder + "/storage.json"; }

// A missing file gives the same empty text as an empty file.
std::string GameWithFeatures::ReadSaveFile() { return Engine::Files::Read(SaveFilePath(app)).value_or(""); }

// The file is read while the game is still open, so that whatever closing may write cannot get
// into the text.
void GameWithFeatures::Kill() { Kill(ReadSaveFile()); }

// The order matters: writing after Close() replaces anything saved while closing, and Open() then
// loads exactly this text.
void GameWithFeatures::Kill(const std::string& text) {
    Close();
    Engine::Files::Write(SaveFilePath(app), text);
    Open();
}

// Runs whole frames of 0.05 seconds, so the time is rounded up: Play(0.12) runs three frames, or
// 0.15 seconds. Zero or less runs none.
void GameWithFeatures::Play(double seconds) {
    for (double time = 0; time < seconds; time += 0.05) app.RunFrame(0.05);
}

void GameWithFeatures::ComeHome() {
    // Past the last level the campaign has no level to enter, so level 1 is borrowed for the
    // visit. The real number is put back before the switch to home, which therefore shows the
    // player's true progress.
    const int level = game->progress.GetMainBranchLevelNumber();
    const bool isMissing = game->campaign.LevelUid(level).empty(); // after the last level
    if (isMissing) game->progress.SetLevelNumber(1);
    game->states.SwitchToState(GameState::Match3);
    Play(3);
    if (isMissing) game->progress.SetLevelNumber(level);
    game->states.SwitchToState(GameState::Design);
    Play(3);
}

// Sends the events of a level by hand, without a board. `meanwhile` runs when the start has been
// announced but the result has not, and the player's level number is not changed here.
void GameWithFeatures::PlayLevel(bool isWon, const std::function<void()>& meanwhile, int difficulty) {
    using namespace Puzzle::Match3;
    game->match3.Notify(StartLevelEvent(1, 20));
    meanwhile();
    if (isWon) {
        // The reward is predicted before the victory is announced and awarded after it, but still
        // before FinishLevelEvent. A defeat has no reward steps.
        game->match3.PredictCurrentLevelCompletionReward(difficulty, 0);
        game->match3.Notify(LevelWinEvent());
        game->match3.AwardCurrentLevelCompletionReward(difficulty, 0);
    } else {
        game->match3.Notify(LevelLoseEvent());
    }
    // A victory is reported with moves to spare, a defeat with none.
    const int movesLeft = isWon ? 5 : 0;
    game->match3.Notify(FinishLevelEvent(1, isWon ? 1 : 0, 0, movesLeft, 0, "game"));
}

void GameWithFeatures::SetClock(Base::DateTime utc) {
    app.clock.SetUtcTicks(utc.Ticks());
    // Without a game the clock alone is set. No frame runs here, so a test that waits for visible
    // effects has to call Play() itself.
    if (!game) return;
    game->time.TimeUpdated.Raise();
}

// Fractions work, too: 0.5 moves the clock by twelve hours. Unlike SetClock(), this runs two
// frames afterwards, so that the game can react.
void GameWithFeatures::PassDays(double days) {
    app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromDays(days)).Ticks());
    if (game) game->time.TimeUpdated.Raise();
    Play(0.1);
}

std::vector<std::string> GameWithFeatures::AcceptAll() {
    std::vector<std::string> seen;
    // Ends as soon as the chain of news is over, or at once when there is no home screen. The
    // limit of 200 rounds, each at least half a second of game time, keeps a chain that never ends
    // from hanging the test.
    for (int step = 0; step < 200 && game->CurrentHome && game->CurrentHome->IsRewardsChainShowing(); ++step) {
        // The frames are noted before anything is pressed, since a press can close them. Each type
        // is listed once, in the order of its first appearance.
        for (auto* layer : {&game->ui.Windows, &game->ui.Popups})
            if (const auto* frame = (*layer)->Served(); frame && frame->IsActive()) {
                if (std::ranges::find(seen, frame->Type()) == seen.end()) seen.push_back(frame->Type());
            }
        // The dimming comes last, so a window's own buttons are tried before it is closed from
        // beside.
        TryTouch({"acceptButton", "claimButton", "continueButton", "Dim"});
        if (game->ui.FindActiveFrame("GoldenTicketWindow")) game->ui.Windows->Hide(); // has to be scratched
        FollowHands();
        Play(0.5);
    }
    return seen;
}

void GameWithFeatures::FollowHands() {
    if (const auto* mergeTutorial = game->ui.FindActiveFrame("MergeButtonTutorial")) {
        Play(1); // the player reads the text
        // The touch is raised directly on the tips, without a button or a finger.
        mergeTutorial->Object().GetBelow<Tips>()->Touched.Raise(true);
        Play(3);
        // Has an effect only if the tutorial has really led to the merge board.
        LeaveBoard();
    }
    for (auto* feature : game->features.GetFeatures<IUnlockableHandler>()) {
        const auto* button = dynamic_cast<EventButton*>(&feature->Unlockable());
        // Skips features whose button is of another kind, as well as those at which no hand
        // points.
        if (!button || !button->IsPointing()) continue;
        // Giving up here is enough, because AcceptAll() calls this method again in its next round.
        if (!TryTouch((*button)->Object().Name())) return; // the tutorial is still appearing
        Play(1);
        // Closes what the press has opened, so that it does not cover the button of the next
        // feature.
        game->ui.Windows->Hide();
    }
}

void GameWithFeatures::LeaveBoard() {
    if (game->states.State() != GameState::Merge) return;
    game->states.SwitchToState(GameState::Design);
    Play(3);
}

void GameWithFeatures::CloseWindows() {
    // Hiding one window can bring up the next from the queue, hence the repetition with a second
    // in between. After nine rounds it stops, even if something is still shown.
    for (int i = 0; i < 9 && (game->ui.Windows->Served() || game->ui.Popups->Served()); ++i) {
        game->ui.Popups->Hide();
        game->ui.Windows->Hide();
        Play(1);
    }
}

/// Creates a window of levels, in the layer of the home screen's windows.
template <class T>
static T& MakeLevelWindow(MainManager& game, const char* name) {
    using namespace Puzzle::Match3;
    // These are static because the window stays on the screen after the function has returned.
    // Each window type T has its own set.
    static ContentRepository assets;
    static LanguageSource texts;
    static std::optional<Match3UIWindowFactory> windows;
    // Windows of levels need more room than those of the home screen
    Engine::FitWhole(*game.ui.Windows->Root().GetAbove<Engine::Canvas>(), {1125, 2436});
    // Built anew at each call, because the root and `match3` belong to the current game and would
    // be dangling after a reopening.
    windows.emplace(game.ui.Windows->Root(), game.match3, assets, texts);
    return *static_cast<IUIWindowFactory&>(*windows).Construct<T>(name);
}

void GameWithFeatures::ShowVictory() {
    auto& window = MakeLevelWindow<Puzzle::Match3::IVictoryWindowControl>(*game, "VictoryPanel");
    window.Setup(50, 1, nullptr, nullptr);
    window.Show();
}

void GameWithFeatures::ShowOutOfMoves(std::function<void()> onPurchase) {
    // Kept beyond this call, as the window is still shown when the method returns.
    static Puzzle::Match3::ObjectIconFactory icons;
    auto& window = MakeLevelWindow<Puzzle::Match3::IOutOfMovesWindowControl>(*game, "OutOfMovesPanel");
    window.Setup({}, icons, nullptr, std::move(onPurchase), nullptr);
    window.Show();
}

// The subscription writes into `payments` by reference, so the map has to outlive it. Each reason
// has its own set of rewards seen since its last payment began. For one reason, coins, stars,
// coins gives 2: the first coins start payment 1, stars join it, and the second coins clear the
// set and start payment 2.
Base::Connection GameWithFeatures::CountPayments(std::map<std::string, int>& payments) {
    using RewardNames = std::set<std::string>;
    return game->consumables.Changed.Subscribe(
        [&payments, lastPayments = std::map<std::string, RewardNames>()](const GameValuesChange& change) mutable {
            // Free and paid rewards go through the same set, so different rewards in the two texts
            // belong to one payment.
            for (const std::string& text : {change.FreeReceived, change.PaidReceived}) {
                const auto received = Engine::Json::Parse(text);
                if (!received) continue; // nothing received
                for (auto& [reward, amount] : received->Members()) {
                    RewardNames& payment = lastPayments[change.Reason];
                    if (payment.contains(reward)) payment.clear(); // a reward that comes again begins the next payment
                    if (payment.empty()) ++payments[change.Reason];
                    payment.insert(reward);
                }
            }
        });
}

/// Compares names without "(Clone)", which copies of a template have.
static bool IsNamed(const Engine::Button& button, std::string_view name) {
    // Both names are cut, so "Dim" matches "Dim(Clone)" in either direction. A name without the
    // suffix stays whole.
    const auto withoutCopy = [](std::string_view text) { return text.substr(0, text.find("(Clone)")); };
    return withoutCopy(button.Object().Name()) == withoutCopy(name);
}

/// Returns what prevents the player from pressing a button now, or an empty text. It is enough if some part of the
/// button can be touched: the dimming of a window is pressed beside the window.
static std::string ObstacleOf(const Engine::Button& button) {
    // These two reasons hold for the whole button, so they are settled before any point is tried.
    if (!button.CanBeUsed()) return "it is disabled";
    if (button.IsResting()) return "it was pressed a moment ago";
    std::string obstacle = "it is not on the screen";
    const Base::Rect rect = button.Object().Rectangle()->OwnRect();
    // Tries up to 25 points, beginning with the centre, where a button is usually free. The others
    // reach close to the edges: with a left edge of -100 and a width of 200, x = 0.02 gives -96.
    for (const float y : {0.5f, 0.02f, 0.25f, 0.75f, 0.98f})
        for (const float x : {0.5f, 0.02f, 0.25f, 0.75f, 0.98f}) {
            const auto point = Engine::Hand::PlaceOf(button.Object(), rect.Min() + rect.Size() * Base::Vector2(x, y));
            if (!point) continue;
            if (Engine::Hand::CanPress(button.Object(), *point)) return "";
            const auto hit = Engine::App().scenes.Find<Engine::EventDispatcher>()->HitAt(*point);
            // Later points overwrite the text, so the reason returned is that of the last point
            // that had a place on the screen.
            obstacle = hit.object ? "it lies behind " + hit.object->Name() : "it takes no touches";
        }
    return obstacle;
}

bool GameWithFeatures::TryTouch(std::initializer_list<std::string_view> names) {
    // The buttons are collected before the first press, because a press can change the tree that
    // is being searched. The references turn null when their button is destroyed.
    std::vector<Engine::Ref<Engine::Button>> matching;
    for (auto* button : game->ui.Object().GetAllBelow<Engine::Button>())
        if (std::ranges::any_of(names, [&](auto name) { return IsNamed(*button, name); }))
            matching.emplace_back(button);
    bool isAnyPressed = false;
    // The outer loop goes over the names, which gives their order priority over the order in the
    // tree. Obstacles are checked right before each press, so a button that an earlier press has
    // covered is left alone.
    for (const auto name : names)
        for (const auto& button : matching) { // a button pressed before may have closed the window of this one
            if (!button || !IsNamed(*button, name) || !ObstacleOf(*button).empty()) continue;
            isAnyPressed = true;
            button->Press();
        }
    return isAnyPressed;
}

// The failure is reported at the line of the calling test, and the test goes on. It names one
// reason per button of that name; if no reason follows, there was no such button.
void GameWithFeatures::Touch(const std::string& name, std::source_location caller) {
    if (TryTouch(name)) return;
    std::string reasons;
    for (const auto* button : game->ui.Object().GetAllBelow<Engine::Button>())
        if (IsNamed(*button, name)) reasons += "; " + ObstacleOf(*button);
    ADD_FAILURE_AT(caller.file_name(), static_cast<int>(caller.line()))
        << "no button " << name << " can be pressed" << reasons;
}

void GameWithFeatures::Follow(const std::string& script, std::source_location caller) {
    Engine::Hand hand;
    Follow(hand, script, caller);
}

void GameWithFeatures::Follow(Engine::Hand& hand, const std::string& script, std::source_location caller) {
    constexpr double maxSeconds = 600;
    // Added before the script starts, so that it can use these commands.
    AddScriptCommands(hand, *game);
    hand.Follow(script, "the script");
    // The limit counts time on the game's clock, which Play() advances, so a slow machine does not
    // shorten it.
    const double start = app.clock.UnscaledNow();
    while (hand.IsBusy() && app.clock.UnscaledNow() < start + maxSeconds) Play(0.05);
    // A script that is still running is reported as endless, whatever error the hand may hold.
    const std::string error = hand.IsBusy() ? "it does not end" : hand.Error();
    if (!error.empty()) ADD_FAILURE_AT(caller.file_name(), static_cast<int>(caller.line())) << script << ": " << error;
}

// A sound counts as heard while a source with its name exists in a scene; its volume is not
// considered.
bool GameWithFeatures::IsHeard(const std::string& sound) const {
    return std::ranges::any_of(app.scenes.FindAll<Modules::Sound::AudioSourceWrapper>(),
                               [&](const auto* playing) { return playing->Object().Name() == sound; });
}

Engine::WindowSettings GameWithFeatures::HiddenWindow() {
    Engine::WindowSettings settings{.hidden = true};
    // Without SIZE, or if it cannot be read, the default size stays. "750" alone changes just the
    // width.
    if (const char* size = std::getenv("SIZE")) std::sscanf(size, "%dx%d", &settings.width, &settings.height);
    return settings;
}

// The frame length for pictures and strips, three times finer than that of Play().
static constexpr double FrameSeconds = 1.0 / 60;

// Needs the hidden window that TakePictures() creates, so it is for use within acts. Drawing is on
// for this one frame, and the game moves on by 1/60 second with each picture.
std::shared_ptr<Engine::Texture> GameWithFeatures::RenderPicture() {
    app.drawing.isOn = true;
    app.RunFrame(FrameSeconds);
    app.drawing.isOn = false;
    return hiddenWindow->Device().Read();
}

void GameWithFeatures::SavePicture(const Engine::Texture& picture) {
    // Numbers begin at 000.png and rise over the whole test. PICTURES has to be set, which
    // TakePictures() has checked.
    Engine::Files::Write(Base::Format("{0}/{1:D3}.png", std::getenv("PICTURES"), savedPictures++), ToPng(picture));
}

/// Lists sounds when they begin, frame by frame, for those who look at the pictures.
class SoundsOfStrip {
public:
    // Has to be called once after each frame, because it advances its own time by one frame.
    void Listen() {
        for (auto* sound : Engine::App().scenes.FindAll<Modules::Sound::AudioSourceWrapper>()) {
            if (std::ranges::find(heard, sound) != heard.end()) continue;
            // Remembered even if it is left out of the list, so that an old sound does not turn up
            // at the next frame.
            heard.emplace_back(sound);
            // At the first frame, a sound that has played for 0.02 seconds is listed at 0.00,
            // while one at 0.5 seconds is too old.
            if (time > 0 || sound->Time() < 2 * FrameSeconds) // leaves out sounds that began before the strip
                list += Base::Format("{0:F2} {1}\n", time, sound->Object().Name());
        }
        time += FrameSeconds;
    }
    const std::string& List() const { return list; }

private:
    std::vector<Modules::Sound::SoundHandle> heard;
    std::string list;
    double time = 0; // seconds
};

void GameWithFeatures::TakePictures(const std::map<std::string, std::function<void()>>& extraActs) {
    const char* acts = std::getenv("ACTS");
    if (!std::getenv("PICTURES") || !acts) GTEST_SKIP();
    hiddenWindow = std::make_unique<Engine::Window>(app, HiddenWindow());
    app.drawing.isOn = false;                                                           // rendering takes long
    game->shop.ads.PlayerNumbers[PlacementStartReason::Match3Level] = [] { return 0; }; // no ads over the pictures
    // One hand serves all acts, so a script begun by "hand" goes on during those that follow.
    Engine::Hand hand;
    std::istringstream words(acts);
    // Each act takes its own arguments from the same stream. An argument that cannot be read makes
    // the stream fail, which ends the run; an unknown word does nothing.
    for (std::string act; words >> act;) {
        double number = 0;
        std::string name;
        // Runs in addition to a built-in act of the same name, and before it.
        if (const auto found = extraActs.find(act); found != extraActs.end()) found->second();
        if (act == "level" && words >> number) game->progress.SetLevelNumber(static_cast<int>(number));
        if (act == "coins" && words >> number)
            game->currencies.AddHardCurrency(static_cast<int>(number), ExpenseType::Free, "");
        if (act == "days" && words >> number) PassDays(number);
        if (act == "streak" && words >> number) game->winStreak.GiveStreak(static_cast<int>(number));
        if (act == "wait" && words >> number) Play(number);
        if (act == "window" && words >> name) game->ui.Windows->Show(name);
        if (act == "tab" && words >> name) game->ui.Tabs->ShowTab(name, true);
        if (act == "language" && words >> name) app.languages.Switch(name);
        if (act == "notch") app.screen.SetSafeArea({0, 102, 1125, 2202});
        // Completes the first current quest each time; `at(0)` throws if no quest is left.
        if (act == "furnish" && words >> number)
            for (; number > 0; --number) game->meta.CompleteQuest(*game->meta.Quests().Current().at(0));
        if (act == "home") ComeHome();
        if (act == "won") PlayLevel();
        if (act == "return") game->CurrentHome->Enter(GameState::Match3);
        if (act == "prepare") StartLevel(*game);
        if (act == "owe") game->shop.store.Answer = PurchaseItemResultCode::DeferredPrePurchased; // until "pay"
        if (act == "pay") game->shop.store.PayDeferred();
        if (act == "touch" && words >> name) Touch(name);
        // Waits until the hand has finished, whereas "hand" returns at once and leaves its script
        // to the frames of later acts.
        if (act == "press" && words >> name) {
            hand.Follow("press " + name, "ACTS");
            while (hand.IsBusy()) app.RunFrame(FrameSeconds);
        }
        if (act == "accept") AcceptAll();
        if (act == "close") CloseWindows();
        if (act == "victory") ShowVictory();
        if (act == "moves") ShowOutOfMoves({});
        if (act == "picture") SavePicture(*RenderPicture());
        // The quotes keep a script with spaces together as one argument.
        if (act == "hand" && words >> std::quoted(name)) hand.Follow(name, "ACTS");
        if (int count = 0; act == "strip" && words >> number >> count) {
            Engine::PictureStrip strip(count);
            SoundsOfStrip stripSounds;
            for (; count > 0; --count) {
                strip.Add(*RenderPicture());
                stripSounds.Listen();
                // RenderPicture() has already run one frame of the interval. For 0.1 seconds, five
                // more follow here, six in all; subtracting half a frame keeps rounding errors
                // from adding a seventh.
                for (double time = FrameSeconds; time < number - FrameSeconds / 2; time += FrameSeconds) {
                    app.RunFrame(FrameSeconds); // in short frames, as on a device
                    stripSounds.Listen();
                }
            }
            // Written before SavePicture() raises the number, so the list and its sheet share it,
            // such as 004.txt and 004.png.
            Engine::Files::Write(Base::Format("{0}/{1:D3}.txt", std::getenv("PICTURES"), savedPictures),
                                 stripSounds.List());
            SavePicture(*strip.Sheet());
        }
        // Checked after every act, since a script can fail long after the act that started it.
        EXPECT_EQ(hand.Error(), "");
    }
}
