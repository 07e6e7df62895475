#include "base/Random.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Drawing.h"
#include "engine/drawing/GraphicsDevice.h"
#include "engine/drawing/PictureFile.h"
#include "engine/drawing/Texture.h"
#include "engine/files/Files.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "engine/window/Screen.h"
#include "engine/window/Window.h"
#include "match3/screen/session/Match3GameSession.h"
#include "tests/features/GameWithFeatures.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <array>
#include <cstdlib>
#include <tuple>

using namespace Dodi;

namespace {

int Setting(const char* name, int otherwise) {
    const char* const value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

std::string PathOf(const Engine::SceneObject& object) {
    const std::string name = object.Name();
    return object.Parent() ? PathOf(*object.Parent()) + "/" + name : name;
}

/// Somebody who knows nothing and presses everything, and whose telephone ends the game when it likes. SEED and STEPS
/// let him play other games, and longer ones. TRACE tells what he does up to the first fault, and PICTURE is the file
/// for how it looks then.
struct RandomPlayer : GameWithFeatures {
    Base::Random random{static_cast<std::uint64_t>(Setting("SEED", 1))};
    const bool tells = std::getenv("TRACE");
    std::vector<std::string> faults;
    Base::Connection listening =
        Engine::Log::Written().Subscribe([this](Engine::LogKind kind, const std::string& text, auto& where) {
            if (kind >= Engine::LogKind::Error && text.find("Privacy Policy settings") == text.npos)
                faults.push_back(text + " " + where);
        });

    std::map<std::string, int> stepsAt; // by state of the game
    std::array<std::size_t, 4> saved{}; // what the player had at the last checkpoint
    Base::Connection saving;

    RandomPlayer() { WatchSaves(); }

    int Roll(int sides) { return random.Whole(0, sides); }

    std::array<std::size_t, 4> Belongings() const {
        const auto& [levels, money, quests] = std::tie(game->progress, game->currencies, game->meta.Quests());
        return {std::size_t(levels.GetMainBranchLevelNumber()), quests.Completed().size(),
                std::size_t(money.GetSoftCurrency()), std::size_t(money.GetHardCurrency())};
    }
    void WatchSaves() {
        saving = game->storage.StorageSaved.Subscribe([this](auto&) { saved = Belongings(); });
    }
    /// Coming back may bring him something.
    void BeKilled() {
        if (tells) std::puts("  killed");
        const auto before = saved;
        auto known = std::exchange(faults, {});
        Kill();
        std::erase_if(faults, [](auto& fault) { return fault.find("answer that was owed") != fault.npos; }); // to whom?
        faults.insert(faults.begin(), known.begin(), known.end());
        const auto now = Belongings();
        for (std::size_t i = 0; i < now.size(); ++i)
            if (now[i] < before[i] || (i < 2 && now[i] != before[i]))
                faults.push_back("a kill changes " + testing::PrintToString(before) + " to " +
                                 testing::PrintToString(now));
        WatchSaves();
    }

    void TouchAt(Base::Vector2 point) {
        app.input.BeginTouch(1, point);
        Play(0.05);
        app.input.EndTouch(1, point);
    }
    void Drag() {
        const Base::Vector2 size = app.screen.Size();
        const auto any = [&] { return Base::Vector2(float(Roll(100)), float(Roll(100))) * size / 100.0f; };
        const Base::Vector2 from = any(), to = any();
        app.input.BeginTouch(1, from);
        for (int i = 1; i <= 8; ++i) {
            app.input.MoveTouch(1, Base::Mix(from, to, float(i) / 8));
            Play(0.05);
        }
        app.input.EndTouch(1, to);
    }
    /// Where the middle of a button is, if the player sees that.
    std::optional<Base::Vector2> PlaceOf(const Engine::SceneObject& button) const {
        const auto* canvas = button.GetAbove<Engine::Canvas>();
        if (!canvas || !button.Rectangle()) return {};
        Base::Vector3 place = button.LocalToWorld(button.Rectangle()->OwnRect().Center());
        if (const Engine::Camera* camera = canvas->GetCamera())
            place = Engine::ViewOf(camera).WorldToViewport(place) * Base::Vector3(app.screen.Size(), 1);
        const Base::Rect screen(0, 0, app.screen.Size().x, app.screen.Size().y);
        return screen.Contains(place.XY()) ? std::optional(place.XY()) : std::nullopt;
    }
    void PressSomething() {
        std::map<std::string, Base::Vector2> places; // one of a list is enough
        for (const auto* button : app.scenes.FindAll<Engine::Button>())
            if (const auto place = PlaceOf(button->Object())) places[PathOf(button->Object())] = *place;
        const auto isBehind = [](const auto& entry) {
            return entry.first.starts_with("Ui/Tabs") || entry.first.starts_with("Ui/Screens");
        };
        if (Roll(5) != 0 && !std::ranges::all_of(places, isBehind)) std::erase_if(places, isBehind);
        // He would have to start again, and of crafts he would see little.
        std::erase_if(places, [&](auto& entry) {
            const std::string& path = entry.first;
            const bool leavesCraft = path.find("/buttonClose") != path.npos || path.find("/buttonSkip") != path.npos;
            return path.ends_with("/Delete") || (leavesCraft && Roll(20) != 0);
        });
        if (places.empty()) return;
        const auto& [path, place] = *std::next(places.begin(), Roll(int(places.size())));
        if (tells) {
            const auto* window = game->ui.Windows->Served();
            std::printf("  %s %s press %s\n", Base::NameOf(game->states.State()).data(),
                        window ? window->Type().c_str() : "", path.c_str());
        }
        TouchAt(place);
    }
    void PlayLevel(Puzzle::Match3::Match3GameSession& session) {
        using namespace Puzzle::Match3;
        auto* level = session.GetGame();
        const auto& state = *level->Board().GetComponent<IGameStateBoardComponent>();
        SeededPlayer player(const_cast<Puzzle::Game&>(*level), Roll(1000));
        for (int i = 0; i < 100 && game->levels.CurrentGame() == &session && state.IsPlaying(); ++i) {
            if (auto command = player.Decide()) session.Action(std::move(command));
            Play(0.05);
        }
    }
    void Step() {
        ++stepsAt[std::string(Base::NameOf(game->states.State()))];
        if (Roll(150) == 0) return BeKilled();
        auto* const session = dynamic_cast<Puzzle::Match3::Match3GameSession*>(game->levels.CurrentGame());
        if (session && session->GetGame() && !game->ui.Windows->Served() && Roll(4) != 0)
            PlayLevel(*session);
        else if (Roll(game->states.State() == GameState::Quon ? 2 : 8) == 0)
            Drag();
        else
            PressSomething();
        if (Roll(60) == 0) PassDays(0.01 * Roll(200));
        Play(0.1 * (1 + Roll(8)));
    }
};

TEST_F(RandomPlayer, BreaksNothing) {
    const char* const picture = std::getenv("PICTURE");
    std::optional<Engine::Window> window;
    if (picture) window.emplace(app, Engine::WindowSettings{.hidden = true});
    app.drawing.isOn = false;
    game->progress.SetLevelNumber(1 + Roll(60));
    game->currencies.AddSoftCurrency(Roll(20));
    ComeHome();
    AcceptAll();
    faults.clear(); // nobody else leaves a home that still greets him
    const BaseFrame* last = nullptr;
    int waiting = 0;
    for (int step = Setting("STEPS", 150); step > 0; --step) {
        if (app.IsQuitting()) break;
        Step();
        if (tells && !faults.empty()) break;
        const auto* window = game->ui.Popups->Served() ? game->ui.Popups->Served() : game->ui.Windows->Served();
        waiting = window && window == last ? waiting + 1 : 0;
        last = window;
        if (waiting > 80) {
            faults.push_back(window->Type() + " does not close");
            break;
        }
    }
    for (auto& [state, steps] : stepsAt) std::printf("%s %d  ", state.c_str(), steps);
    std::printf("%s\n", testing::PrintToString(Belongings()).c_str());
    if (picture) {
        app.drawing.isOn = true;
        Play(0.05);
        Engine::Files::Write(picture, Engine::ToPng(*window->Device().Read()));
    }
    EXPECT_THAT(faults, testing::IsEmpty());
}

} // namespace
