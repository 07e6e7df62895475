#pragma once

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/window/Screen.h"
#include "minigames/framework/GameplayState.h"
#include "minigames/framework/Minigame.h"
#include "minigames/framework/ui/UITutorialWidget.h"
#include "minigames/painting/PaintingController.h"
#include "minigames/painting/pendulum/EmptyPlaces.h"

#include <functional>
#include <vector>

namespace QuonMinigames {

/// Somebody who can't read, before a craft: he does what a hand does, fills rings, and tries the first picture of a
/// row and the thing before him otherwise. Where a button leads on he takes it.
class OneFinger {
public:
    /// He doesn't wait for anything either: he taps quickly and everywhere, also where nothing is yet.
    bool isHasty = false;
    /// How often he tries something in a step where a button already leads on.
    int patience = 0;

    OneFinger(Engine::Application& app, std::function<void()> frame) : app(app), frame(std::move(frame)) {}

    void Begin(Minigame& newCraft) {
        craft = &newCraft;
        lastWay.clear();
        before.clear();
        agains = sweeps = 0;
    }
    bool IsOver() const { return !craft || craft->IsGoingToClose(); }
    std::string State() const {
        const auto* state = craft ? craft->Object().GetBelow<GameplayStateBase>() : nullptr;
        return state ? state->StateName() : "";
    }
    /// Answers what he did.
    std::string Act() {
        if (std::string state = State(); std::exchange(before, state) != state) lastWay.clear(), sweeps = tries = 0;
        if (isHasty) Scribble();
        if (const Way way = WayOfHand(); !way.empty()) return Follow(lastWay = way), agains = 0, "hand";
        if (IsOver()) return "over";
        if (const auto* places = craft->Object().GetBelow<Pendulum::EmptyPlaces>(); places && places->Next()) {
            const auto& painting = *craft->Object().Get<PaintingMinigames::MinigameController>();
            return Drag({painting.camera->CameraObject().WorldToScreen(*places->Next()).XY()}, 0.05), "ring";
        }
        MainPanel& panel = craft->Panel();
        if (panel.buttonApply->IsShown() && ++tries > patience) return Click(*panel.buttonApply), "apply";
        for (const int row : {1, 2})
            if (panel.Group(row).Object().Get<HidingPart>()->IsShown() && panel.Group(row).Selection() < 0)
                return Click(panel.Group(row).Button(0)), "row";
        if (++agains % 3 == 0) return Play(4.5), "wait"; // for the hand
        if (!lastWay.empty()) return Follow(Elsewhere()), "again";
        const Base::Vector2 middle = app.screen.Size() / 2;
        return Drag({middle, middle + Base::Vector2(app.screen.Size().x / 6, 0)}, 0.5), "guess";
    }

    void Play(double seconds) {
        for (double time = 0; time < seconds; time += 1 / 60.0) frame();
    }
    void Drag(std::vector<Base::Vector2> points, double secondsEach) {
        Base::Vector2 at = points.front();
        app.input.MoveMouse(at);
        app.input.PressMouse();
        frame();
        for (const Base::Vector2 next : points) {
            const int steps = std::max(static_cast<int>(secondsEach * 60), 1);
            const Base::Vector2 from = at;
            for (int i = 1; i <= steps; ++i) {
                app.input.MoveMouse(at = Base::Mix(from, next, float(i) / float(steps)));
                frame();
            }
        }
        app.input.ReleaseMouse();
        frame();
    }

private:
    using Way = std::vector<Base::Vector2>; // of a finger

    static Base::Vector2 PlaceOf(const Engine::Component& part) {
        return part.Object().LocalToWorld(part.Object().Rectangle()->OwnRect().Center()).XY();
    }
    void Click(const Engine::Component& part) { Drag({PlaceOf(part)}, 0.02); }

    const Engine::SceneObject* SeenHand() const {
        if (IsOver()) return nullptr;
        for (const UITutorialWidget* widget : craft->Panel().Object().GetAllBelow<UITutorialWidget>())
            if (widget->Object().Get<Engine::CanvasGroup>()->Alpha() > 0.9f)
                return widget->Object().FindDescendant("Hand");
        return nullptr;
    }
    /// What a hand on the screen does in a second and a half.
    Way WayOfHand() {
        Way way;
        if (SeenHand()) isTap = true;
        for (int i = 0; i < 90; ++i) {
            const Engine::SceneObject* hand = SeenHand();
            if (!hand) break;
            way.push_back(hand->Position().XY());
            if (hand->FindDescendant("Trail")->IsActive()) isTap = false;
            frame();
        }
        return way;
    }
    void Follow(const Way& way) {
        for (int i = 0; i < 8 && isTap && !IsOver(); ++i) {
            const Engine::SceneObject* hand = SeenHand(); // it may go on
            Drag({hand ? hand->Position().XY() : way.back()}, 0.05);
            Play(0.2);
        }
        if (isTap || IsOver()) return;
        app.input.MoveMouse(way.front());
        app.input.PressMouse();
        for (const Base::Vector2 place : way) {
            app.input.MoveMouse(place);
            frame();
        }
        app.input.ReleaseMouse();
        frame();
    }
    /// The same further to all sides: he sees what he has not come to yet.
    Way Elsewhere() {
        Way way = lastWay;
        const float middle = app.screen.Size().x / 2, up = app.screen.Size().y * 0.045f * float(++sweeps % 9 - 4);
        for (Base::Vector2& place : way)
            if (!isTap) place = {middle + (place.x - middle) * 2.2f, place.y + up};
        return way;
    }
    /// Everywhere but on what leads out of the craft.
    void Scribble() {
        const Base::Vector2 size = app.screen.Size();
        for (int i = 0; i < 12 && !IsOver(); ++i) {
            MainPanel& panel = craft->Panel();
            Base::Vector2 at(random.Real(0.1f, 0.9f) * size.x, random.Real(0.05f, 0.85f) * size.y);
            if (i % 4 == 1) at = PlaceOf(*panel.buttonApply);
            const ButtonGroup& row = panel.Group(1);
            if (i % 4 == 3 && row.Count() > 0) at = PlaceOf(row.Button(std::size_t(random.Whole(0, int(row.Count())))));
            for (int tap = 0; tap < 2; ++tap) {
                Drag({at}, 0.03);
                Play(0.03);
            }
        }
    }

    Engine::Application& app;
    const std::function<void()> frame;
    Engine::Ref<Minigame> craft;
    Base::Random random{7};
    std::string before; // the step
    Way lastWay;        // in this step
    bool isTap = false;
    int agains = 0, sweeps = 0, tries = 0;
};

} // namespace QuonMinigames
