#include "app/configs/Environment.h"
#include "app/economy/Currencies.h"
#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "base/Text.h"
#include "developer/FeatureCommands.h"
#include "developer/Fingers.h"
#include "engine/app/Device.h"
#include "engine/content/Content.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/Hand.h"
#include "engine/input/Input.h"
#include "engine/net/Web.h"
#include "engine/scene/Scenes.h"
#include "engine/sound/SoundClip.h"
#include "engine/sound/SoundSource.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "match3/rules/movement/Stability.h"
#include "match3/rules/playing/GameCommands.h"
#include "match3/rules/playing/GameState.h"
#include "match3/rules/playing/UserInputLock.h"
#include "match3/screen/goals/GoalsPanel.h"
#include "match3/screen/host/LevelPlayer.h"
#include "match3/screen/session/Match3GameSession.h"
#include "merge/board/MergeController.h"
#include "meta/crafts/QuonManager.h"
#include "meta/home/Home.h"
#include "meta/home/StateSwitchers.h"
#include "meta/match3/Match3Progress.h"
#include "meta/quests/MetagameManager.h"
#include "meta/screens/MetaScreen.h"
#include "puzzle/board/Board.h"
#include "puzzle/game/Game.h"
#include "tests/features/PlayerWithFingers.h"
#include "ui/frames/UiManager.h"
#include "ui/states/GameStateManager.h"
#include "widgets/Counter.h"

#include <algorithm>
#include <cctype>
#include <cmath>
#include <set>

using namespace Dodi;
using Engine::Hand;

namespace {

/// Player who presses random buttons and checks the answers. When nothing has moved for a while, each button that looks
/// active must do something, and from each screen there must be a way home by touches. Environment variables: SEED and
/// STEPS change the course and length of the game, LEVEL is the first level. TRACE prints what the player does, and
/// PICTURES is a folder for pictures of faults.
struct SeeingPlayer : PlayerWithFingers {
    const char* const folder = std::getenv("PICTURES");
    std::optional<Engine::Window> window;
    std::set<std::string> faults;
    int outsideReactions = 0; // web pages opened outside of the game, and texts copied for other applications

    SeeingPlayer() : PlayerWithFingers({}, std::nullopt) {
        adLock.reset();
        if (folder) window.emplace(app, HiddenWindow());
        app.drawing.isOn = false;
        app.device.openPage = [this](auto&) { return ++outsideReactions > 0; };
        app.device.copyText = [this](auto&) { ++outsideReactions; };
        app.device.platform = Engine::PlatformKind::Android; // the store of Android asks for a rating
    }

    // --- what the player sees

    bool LooksActive(const Engine::Button& button) const {
        using enum Engine::Control::State;
        const auto& disabled = button.LookIn(Disabled);
        const auto* picture = button.Object().GetBelow<Engine::Image>();
        const std::string& name = button.Object().Name();
        const bool isPicture = name == "Dim" || name.starts_with("Day "); // later days of the calendar are no buttons
        const auto* plus = button.Object().FindChild("Plus");             // counters have it while they can be pressed
        const bool isOnlyCounter = plus && !plus->Get<Engine::Image>()->IsLive();
        const bool isSeen = picture && picture->Alpha() > 0.1f && button.IsLive() && !isPicture && !isOnlyCounter;
        return isSeen && (button.GetState() != Disabled || (!disabled.sprite && disabled.color == Base::Color::White));
    }
    std::map<std::string, Base::Vector2> Buttons() const {
        std::map<std::string, Base::Vector2> seen;
        for (const auto* button : app.scenes.FindAll<Engine::Button>())
            if (const auto place = Hand::PlaceOf(button->Object());
                place && LooksActive(*button) && Hand::CanPress(button->Object(), *place))
                seen[PathOf(button->Object())] = {std::round(place->x), std::round(place->y)};
        return seen;
    }
    /// True while pieces fall or burst.
    bool IsBoardMoving() const {
        const auto* session = game->levels.CurrentGame();
        const auto* running = session ? session->GetGame() : nullptr;
        return running && !running->Board().GetComponent<Puzzle::Match3::IStabilityBoardComponent>()->IsStable();
    }
    /// True when the board rests and takes the player's next move.
    static bool IsPlayersTurn(const Puzzle::Board& board) {
        using namespace Puzzle::Match3;
        return board.GetComponent<IGameStateBoardComponent>()->IsPlaying() &&
               board.GetComponent<IStabilityBoardComponent>()->IsStable() &&
               !board.GetComponent<IUserInputLockBoardComponent>()->IsLocked();
    }
    /// Path of the object. Copies of a template have their index in it, so that they can be told apart.
    static std::string PathWithIndices(const Engine::SceneObject& object) {
        const std::string name = object.Name();
        const std::string uniqueName = name.ends_with("(Clone)") ? name + std::to_string(object.SiblingIndex()) : name;
        return object.Parent() ? PathWithIndices(*object.Parent()) + "/" + uniqueName : uniqueName;
    }
    /// Lists the visible parts of the screen, with their texts. Digits are left out of short texts, such as timers and
    /// counters, which change by themselves.
    std::set<std::string> VisibleParts() const {
        std::set<std::string> parts{std::string(Base::NameOf(game->states.State()))};
        for (auto* text : app.scenes.FindAll<Engine::Text>()) {
            std::string words = text->GetText();
            const bool isSentence = words.size() > 16;
            if (!isSentence) std::erase_if(words, [](char c) { return std::isdigit(static_cast<unsigned char>(c)); });
            if (text->Alpha() > 0.1f) parts.insert(PathWithIndices(text->Object()) + "=" + words);
        }
        // A button that only shrinks a little while it is pressed has not answered
        for (auto* image : app.scenes.FindAll<Engine::Image>()) {
            const long size = std::lround(image->Object().Scale().x * 4) + (image->Object().LocalScale().x > 1.08f);
            const auto* sprite = image->GetSprite().get();
            if (image->Alpha() > 0.1f)
                parts.insert(
                    Base::Format("{0} {1} {2}", PathWithIndices(image->Object()), size, std::uintptr_t(sprite)));
        }
        const auto notePlaces = [&](const Engine::SceneObject& screen) { // a refused touch shakes the part
            for (auto& part : screen.Children())
                parts.insert(Base::Format("{0} {1} {2}", part->Name(), std::lround(part->LocalPosition().x / 4),
                                          std::lround(part->LocalEuler().z)));
        };
        for (auto* layer : {&game->ui.Popups, &game->ui.Windows})
            if (const auto* frame = (*layer)->Served()) notePlaces(frame->Object());
        if (const auto* message = app.scenes.FindObject("SystemPopup")) notePlaces(*message);
        return parts;
    }
    /// Returns the parts that swell or rock now. Buttons that have nothing to show do this once as an answer, and so do
    /// the goals of a level that the player can't leave yet.
    std::set<std::string> PulsatingParts() const {
        std::set<std::string> parts;
        for (const auto* button : app.scenes.FindAll<Engine::Button>()) {
            const Engine::SceneObject* body = button->Object().Parent();
            const bool isTurned = body && std::abs(std::remainder(body->LocalEuler().z, 360.0f)) > 3;
            if (isTurned || (button->Object().LocalScale().x > 1.08f && button->Object().LocalScale().x < 1.3f))
                parts.insert(PathWithIndices(button->Object()));
        }
        for (const auto* goals : app.scenes.FindAll<Puzzle::Match3::GoalsPanel>())
            if (std::abs(goals->Object().LocalScale().x - 1) > 0.01f) parts.insert(PathWithIndices(goals->Object()));
        return parts;
    }
    std::string DescribePlace() const {
        std::string place(Base::NameOf(game->states.State()));
        if (const auto* tab = game->ui.Tabs->Served()) place += " " + tab->Type();
        for (auto* layer : {&game->ui.Windows, &game->ui.Popups, &game->ui.Tutorials})
            if (const auto* frame = (*layer)->Served()) place += " " + frame->Type();
        return place;
    }
    bool IsHome() const {
        const auto* home = game->CurrentHome ? game->CurrentHome->Screen() : nullptr;
        return home && game->ui.Tabs->Served() == home && !game->ui.Windows->Served() && !game->ui.Popups->Served();
    }

    // --- what the player does

    void ReportFault(const std::string& fault) {
        if (!faults.insert(fault).second) return;
        std::printf("  FAULT %s\n", fault.c_str());
        if (!folder) return;
        app.drawing.isOn = true;
        Play(0.05);
        Engine::Files::Write(std::string(folder) + "/" + std::to_string(faults.size()) + ".png",
                             Engine::ToPng(*window->Device().Read()));
        app.drawing.isOn = false;
    }
    /// Waits until the buttons have stood still for three seconds, or a tutorial shows its hand, but no longer than 40
    /// seconds. Returns false if there are no buttons then.
    bool WaitForTurn() {
        constexpr double maxSeconds = 40, restSeconds = 3, interval = 0.25;
        auto before = Buttons();
        for (double time = 0, rested = 0; time < maxSeconds; time += interval) {
            Play(interval);
            auto now = Buttons();
            rested = !now.empty() && now == before && !IsBoardMoving() ? rested + interval : 0;
            before = std::move(now);
            if (rested >= restSeconds || IsHandShown()) return true;
        }
        return !before.empty();
    }
    /// Calls `act`. Returns whether anything on the screen changes within 1.5 seconds.
    bool ActAndWatch(const std::function<void()>& act) {
        const auto before = VisibleParts(), pulsatingBefore = PulsatingParts();
        const int outsideBefore = outsideReactions;
        act();
        for (int step = 0; step < 30; ++step) {
            if (VisibleParts() != before || outsideReactions > outsideBefore || PulsatingParts() != pulsatingBefore ||
                app.IsQuitting())
                return true;
            Play(0.05);
        }
        return false;
    }
    void PressActiveButton() {
        const auto buttons = Buttons();
        if (buttons.empty()) return TouchAt(app.screen.Size() / 2.0f);
        const auto& [path, place] = *std::next(buttons.begin(), Roll(int(buttons.size())));
        if (path.ends_with("/Delete") || path.find("QuitGame") != path.npos) return;
        const std::string where = DescribePlace();
        if (isTracing) std::printf("  %s: %s\n", where.c_str(), path.c_str());
        if (!ActAndWatch([&] { TouchAt(place); })) ReportFault(where + ": " + path + " does nothing");
    }
    /// Presses the back button. It may do nothing, where only buttons lead on or the input is locked.
    void GoBack() {
        if (isTracing) std::printf("  %s: back\n", DescribePlace().c_str());
        ActAndWatch([&] { PressBack(); });
        if (game->ui.FindActiveFrame("QuitGameWindow")) PressBack();
    }
    /// Presses buttons that lead out, or else random ones, until the player is at home.
    void FindHome() {
        const std::string from = DescribePlace();
        for (int touch = 0; touch < 150 && !IsHome(); ++touch) {
            Play(1);     // until the tutorial's hand is back, which disappears during a touch
            MakeMoves(); // the first level can't be left before its end
            if (IsHandShown() && Roll(3) != 0) {
                RunRoutine([]() -> Engine::Routine { co_await FollowTutorialHand(); });
                continue;
            }
            const auto buttons = Buttons();
            const auto wayOut = std::ranges::find_if(buttons, [](auto& button) {
                const auto leads = [&](const char* name) { return button.first.find(name) != button.first.npos; };
                return std::ranges::any_of(std::array{"close", "Close", "quit", "home", "Home", "Skip", "Apply"},
                                           leads);
            });
            if (wayOut != buttons.end() && Roll(4) != 0)
                TouchAt(wayOut->second);
            else if (game->states.State() == GameState::Quon && Roll(8) != 0)
                ContinueCraft();
            else
                PressRandomButton();
        }
        if (!IsHome()) ReportFault(from + ": the player cannot return home, and is at " + DescribePlace());
    }
    /// Makes some moves if the player is in a level.
    void MakeMoves() {
        const auto* session = dynamic_cast<Puzzle::Match3::Match3GameSession*>(game->levels.CurrentGame());
        const bool isCovered = game->ui.Windows->Served() || game->ui.Popups->Served();
        if (session && session->GetGame() && !isCovered && Roll(3) != 0)
            RunRoutine([this] { return ::PlayLevel(*game, random, 20); });
    }
    void Step() {
        if (game->states.IsStateSwitching()) return Play(0.5);
        MakeMoves();
        if (!WaitForTurn()) { // something may be shown, or a craft needs other touches
            if (game->states.State() == GameState::Quon) return ContinueCraft();
            const auto touchAnywhere = [this] { TouchAt(app.screen.Size() / 2.0f); };
            if (!ActAndWatch(touchAnywhere) && !ActAndWatch([this] { PressBack(); }))
                ReportFault(DescribePlace() + ": nothing reacts to touches");
            return;
        }
        if (Roll(30) == 0) return FindHome();
        if (Roll(6) == 0) return GoBack();
        if (IsHandShown() && Roll(3) != 0)
            return RunRoutine([]() -> Engine::Routine { co_await FollowTutorialHand(); });
        PressActiveButton();
    }
};

TEST_F(SeeingPlayer, EveryButtonReacts) {
    if (const int level = Setting("LEVEL", 0); level > 0) {
        game->progress.SetLevelNumber(level);
        game->currencies.AddSoftCurrency(20);
        ComeHome();
    }
    if (const int days = Setting("DAYS", 0); days > 0) {
        PassDays(days);
        ComeHome();
    }
    for (int step = Setting("STEPS", 25); step > 0 && !app.IsQuitting(); --step) Step();
    if (!app.IsQuitting()) FindHome();
    std::printf("level %d, %zu tasks, %.1f minutes\n", game->progress.GetMainBranchLevelNumber(),
                game->meta.Quests().Completed().size(), app.clock.UnscaledNow() / 60);
    EXPECT_THAT(faults, testing::IsEmpty());
}

/// Player who taps too early, twice and everywhere while animations run, and leaves in the middle. The device rings,
/// turns, is killed and loses its network, and time passes. When everything has come to rest, nothing may be locked, no
/// window may lie below another one, no sound may go on, and the counters must be right. With the environment variable
/// EVENTS the player also goes through all events, crafts and the merge board.
struct HastyPlayer : SeeingPlayer {
    bool isDying = false;
    std::vector<std::string> errors; // errors in the log; they may be written in the middle of a frame
    Base::Connection listening =
        Engine::Log::Written().Subscribe([this](Engine::LogKind kind, const std::string& text, auto& where) {
            const auto says = [&text](const char* what) { return text.find(what) != text.npos; };
            // If there is a network, a missing store item writes another error, too.
            const bool isNetworkError =
                says("Connection error") || says("User has switched internet") || says("find store item");
            const bool isExpectedInHaste = says("with unclaimed rewards") || says("Open screen while prewarming");
            const bool isKnown = says("Privacy Policy settings") || isNetworkError || isExpectedInHaste;
            if (kind >= Engine::LogKind::Error && !isKnown && !isDying)
                errors.push_back(DescribePlace() + ": " + text + " " + where);
        });

    /// Touches a random button. Buttons are grouped by name, so that long lists don't count more. Some of them can't be
    /// seen or reached yet, or no longer.
    void TouchRandomButton() {
        std::map<std::string, std::vector<Base::Vector2>> places;
        const bool isBlind = Roll(4) == 0;
        for (const auto* button : app.scenes.FindAll<Engine::Button>()) {
            const auto place = Hand::PlaceOf(button->Object());
            const bool isMeant = isBlind || (place && LooksActive(*button) && Hand::CanPress(button->Object(), *place));
            const std::string& name = button->Object().Name();
            if (place && isMeant && name != "Delete" && PathOf(button->Object()).find("QuitGame") == std::string::npos)
                places[name].push_back(*place);
        }
        if (places.empty()) return TouchAt(app.screen.Size() / 2.0f);
        const auto& [name, all] = *std::next(places.begin(), Roll(int(places.size())));
        const Base::Vector2 place = all[std::size_t(Roll(int(all.size())))];
        if (isTracing) std::printf("  %s: too early %s\n", DescribePlace().c_str(), name.c_str());
        for (int taps = 1 + (Roll(3) == 0); taps > 0; --taps) TouchAt(place);
    }
    /// Interrupts the game: by a call, a pause, a lost network, another size of the screen, a changed clock or a link.
    void InterruptGame() {
        const int kind = Roll(8);
        if (isTracing) std::printf("  %s: interrupted %d\n", DescribePlace().c_str(), kind);
        if (kind == 0) Play(0.05 * Roll(4)), PressBack(), app.Pause(), app.Resume();
        if (kind == 1 || kind == 2) { // the game is in the background for some time
            app.Pause();
            const double days = kind == 1 ? 0.01 * Roll(10) : 0.5 * Roll(6);
            app.clock.SetUtcTicks((app.clock.UtcNow() + Base::TimeSpan::FromDays(days)).Ticks());
            app.Resume();
        }
        if (kind == 3) app.web.SetReachability(Engine::Reachability::None); // no network
        if (kind == 4) app.web.SetReachability(Engine::Reachability::Mobile);
        if (kind == 5) {
            const auto size = app.screen.Size();
            app.screen.SetSize(Roll(2) == 0 ? Base::Vector2(size.y, size.x) : Base::Vector2(1536, 2048));
            Play(0.05 * Roll(30));
            app.screen.SetSize({1125, 2436});
        }
        if (kind == 6) PassDays(-0.1 * Roll(15)); // the player sets the clock back
        if (kind == 7) {                          // a notification with a link
            static constexpr std::array links{"pinata",   "merge",        "regatta",  "rooms",       "tournamentsfb",
                                              "pvp",      "creativepass", "cashcup",  "minigames",   "grandcontest",
                                              "roulette", "goldenticket", "moneybox", "bankrobbery", "quonfolk"};
            app.Pause(), app.Resume();
            app.OpenedByLink.Raise(std::string("game://?open=") + links[std::size_t(Roll(int(links.size())))]);
        }
    }
    void KillGame() {
        if (isTracing) std::printf("  %s: killed\n", DescribePlace().c_str());
        isDying = true;
        sounds->StopAll();
        Kill();
        isDying = false;
    }
    /// Does what else would take weeks: wins or loses a level, or, if the player is free at home, gives stars, begins a
    /// craft, or starts, fills or ends an event.
    void SkipAhead() {
        auto* const level = dynamic_cast<Puzzle::Match3::Match3GameSession*>(game->levels.CurrentGame());
        if (level && level->GetGame() && IsPlayersTurn(level->GetGame()->Board()))
            return level->Action(std::make_shared<Puzzle::Match3::ChangeGameStateCommand>(Roll(3) != 0));
        if (!IsFreeAtHome(*game)) return; // else something would open over a window or an animation
        if (Roll(4) == 0) {
            game->currencies.AddSoftCurrency(5);
            return game->CurrentHome->ShowQuestsWindow();
        }
        if (Roll(3) == 0) {
            std::vector<const QuestActionData*> crafts;
            for (const Quest& quest : game->meta.Quests().All())
                if (QuonManager::CanPlay(quest.data->Action)) crafts.push_back(&quest.data->Action);
            if (crafts.empty()) return;
            const auto& craft = *crafts[std::size_t(Roll(int(crafts.size())))];
            if (isTracing) std::printf("  makes %s\n", craft.EnvironmentId.c_str());
            game->states.SwitchToState(GameState::Quon, std::make_shared<QuonStateSwitchPayload>(craft, [](bool) {}));
            return;
        }
        const auto& features = game->features.Features();
        const auto commands = CommandsOf(*game, *features[std::size_t(Roll(int(features.size())))]);
        const auto& command = commands[std::size_t(Roll(3) == 0 ? 0 : Roll(int(commands.size())))];
        // "Climb" opens a window whose buttons do nothing.
        static constexpr std::array excluded{"Switch off", "Delete", "Interrupt", "Climb"};
        if (std::ranges::any_of(excluded, [&](auto* text) { return command.Text.starts_with(text); })) return;
        if (isTracing) std::printf("  %s: %s\n", DescribePlace().c_str(), command.Text.c_str());
        auto& areCheatsOn = EnvironmentSettings::Instance().isCheatPanelEnabled;
        areCheatsOn = true; // or events would start only on the days that are planned for them
        command.Do();
        areCheatsOn = false;
    }
    /// Drags items that can be merged, and sometimes lets go too early.
    void MergeInHaste() {
        auto* merge = app.scenes.Find<MergeGame::MergeController>();
        if (!merge || !merge->IsPlayable()) return;
        if (Roll(10) == 0) merge->Tutorials().CompleteAllTutorials();
        if (Roll(20) == 0) merge->Board().Energy.Add(50, "", false);
        const auto placeOf = [&](const MergeGame::ObjectLogic& item) {
            const auto* view = merge->View().ViewOf(item);
            return view ? merge->Camera().GetView().WorldToScreen(view->Object().Position()).XY() : Base::Vector2();
        };
        std::vector<std::pair<Base::Vector2, Base::Vector2>> pairs;
        std::vector<Base::Vector2> places;
        for (auto& item : merge->Board().ObjectsList()) {
            if (!item->CanMove()) continue;
            places.push_back(placeOf(*item));
            for (auto& other : merge->Board().ObjectsList())
                if (item != other && other->CanMergeIn(*item)) pairs.emplace_back(placeOf(*item), placeOf(*other));
        }
        if (isTracing) std::printf("  %s: merges %zu of %zu\n", DescribePlace().c_str(), pairs.size(), places.size());
        if (!pairs.empty() && Roll(3) != 0) {
            const auto [from, to] = pairs.at(std::size_t(Roll(int(pairs.size()))));
            app.input.BeginTouch(7, from);
            Play(0.05);
            app.input.MoveTouch(7, Base::Mix(from, to, 0.5f));
            Play(0.05);
            if (Roll(8) == 0) InterruptGame();
            if (Roll(8) == 0) PressBack();
            app.input.MoveTouch(7, to);
            Play(0.05);
            Roll(8) == 0 ? app.input.CancelTouch(7) : app.input.EndTouch(7, to);
            Play(0.05);
        } else if (!places.empty()) {
            const auto place = places.at(std::size_t(Roll(int(places.size()))));
            for (int taps = 1 + Roll(4); taps > 0; --taps) TouchAt(place);
        }
    }
    void ActHastily() {
        for (int act = 2 + Roll(14); act > 0 && !app.IsQuitting(); --act) {
            const int action = Roll(20);
            if (Roll(12) == 0) InterruptGame();
            if (Roll(120) == 0) KillGame();
            if (Setting("EVENTS", 0) && Roll(10) == 0) SkipAhead();
            if (game->states.State() == GameState::Merge && Roll(3) != 0) MergeInHaste();
            if (action == 0) app.Pause(), app.Resume();
            if (action == 1) PassDays(0.01 * Roll(Roll(3) == 0 ? 150 : 5));
            if (action == 2 || action == 3) PressBack();
            if (action == 4) SwipeRandomly();
            if (action > 4) TouchRandomButton();
            if (game->ui.FindActiveFrame("QuitGameWindow")) PressBack();
            Play(0.05 * Roll(Roll(4) == 0 ? 30 : 6));
            for (const std::string& fault : std::exchange(errors, {})) ReportFault(fault);
        }
    }
    void CheckConsistency() {
        constexpr int maxSteps = 200; // 50 seconds; the preview of a finished room can take more than ten
        const auto isBusy = [this] { return game->ui.UiInput->IsLockAllInput() || game->states.IsStateSwitching(); };
        for (int step = 0; step < maxSteps && isBusy(); ++step) {
            const auto* ad = app.scenes.FindObject("LocalAd");
            if (const auto* close = ad ? ad->FindDescendant("Close") : nullptr; close && close->IsLive()) Press(*close);
            Play(0.25);
        }
        const std::string where = DescribePlace();
        if (isBusy()) ReportFault(where + ": the input stays locked");
        for (const auto* layer : {&game->ui.Screens, &game->ui.Windows, &game->ui.Popups, &game->ui.Tutorials})
            for (const auto& child : (*layer)->Root().Children())
                if (const auto* frame = child->Get<BaseFrame>();
                    frame && frame->IsActive() && frame != (*layer)->Served())
                    ReportFault(where + ": " + frame->Type() + " is still open below another window");
        const auto isCounter = [](const std::string& path) { // counters may lie over windows
            return path.starts_with("Ui/Screens") && (path.ends_with("/Coins") || path.ends_with("/Energy"));
        };
        if (game->ui.Windows->Served())
            for (auto& [path, place] : Buttons())
                if ((path.starts_with("Ui/Tabs") || path.starts_with("Ui/Screens")) && !isCounter(path))
                    ReportFault(where + ": a touch beside the window reaches " + path);
        if (!IsHome() || game->CurrentHome->IsRewardsChainShowing()) return;
        for (const auto* sound : app.scenes.FindAll<Engine::SoundSource>())
            if (sound->IsPlaying() && sound->loop && !sound->group.starts_with("Music"))
                ReportFault(where + ": " + (sound->clip ? sound->clip->Name() : "a sound") + " still plays at home");
        const auto& counters = *game->CurrentHome->Screen()->Object().FindDescendant("Counters");
        for (auto [name, count] : {std::pair{"Coins", game->currencies.GetHardCurrency()},
                                   std::pair{"Stars", game->currencies.GetSoftCurrency()}})
            if (const int shown = counters.FindChild(name)->Get<MetaScreenStatisticsContainer>()->Count();
                shown != count)
                ReportFault(Base::Format("{0}: {1} are {2}, and shown as {3}", where, name, count, shown));
    }
};

TEST_F(HastyPlayer, GameStaysConsistent) {
    if (const int level = Setting("LEVEL", 0); level > 0) {
        game->progress.SetLevelNumber(level);
        game->currencies.AddSoftCurrency(20);
        ComeHome();
    }
    for (int step = Setting("STEPS", 15); step > 0 && !app.IsQuitting(); --step) {
        if (Roll(3) == 0) MakeMoves();
        ActHastily();
        if (app.IsQuitting()) break;
        if (WaitForTurn()) CheckConsistency();
        if (Roll(3) == 0) Step();
    }
    if (!app.IsQuitting()) FindHome();
    EXPECT_THAT(faults, testing::IsEmpty());
}

} // namespace
