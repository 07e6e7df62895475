#include "tests/features/PlayerWithFingers.h"

#include "engine/drawing/Camera.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "engine/window/Screen.h"
#include "match3/screen/session/Match3GameSession.h"
#include "tests/match3/rules/composition/SeededPlayer.h"

#include <cstdlib>

using namespace Dodi;
using Puzzle::Match3::Match3GameSession;

namespace {

std::string PathOf(const Engine::SceneObject& object) {
    const std::string name = object.Name();
    return object.Parent() ? PathOf(*object.Parent()) + "/" + name : name;
}

/// Where the middle of a button is, if the player sees that.
std::optional<Base::Vector2> PlaceOf(const Engine::SceneObject& button) {
    const auto* canvas = button.GetAbove<Engine::Canvas>();
    if (!canvas || !button.Rectangle()) return {};
    Base::Vector3 place = button.LocalToWorld(button.Rectangle()->OwnRect().Center());
    if (const Engine::Camera* camera = canvas->GetCamera())
        place = Engine::ViewOf(camera).WorldToViewport(place) * Base::Vector3(Engine::App().screen.Size(), 1);
    const Base::Rect screen(0, 0, Engine::App().screen.Size().x, Engine::App().screen.Size().y);
    return screen.Contains(place.XY()) ? std::optional(place.XY()) : std::nullopt;
}

} // namespace

int PlayerWithFingers::Setting(const char* name, int otherwise) {
    const char* const value = std::getenv(name);
    return value ? std::atoi(value) : otherwise;
}

void PlayerWithFingers::TouchAt(Base::Vector2 point) {
    app.input.BeginTouch(1, point);
    Play(0.05);
    app.input.EndTouch(1, point);
}

void PlayerWithFingers::Drag() {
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

void PlayerWithFingers::PressSomething() {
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

void PlayerWithFingers::PlayLevel(Match3GameSession& session) {
    using namespace Puzzle::Match3;
    auto* level = session.GetGame();
    const auto& state = *level->Board().GetComponent<IGameStateBoardComponent>();
    SeededPlayer player(const_cast<Puzzle::Game&>(*level), Roll(1000));
    for (int i = 0; i < 100 && game->levels.CurrentGame() == &session && state.IsPlaying(); ++i) {
        if (auto command = player.Decide()) session.Action(std::move(command));
        Play(0.05);
    }
}

void PlayerWithFingers::Press(const Engine::SceneObject& button) {
    if (const auto place = PlaceOf(button)) TouchAt(*place);
}
