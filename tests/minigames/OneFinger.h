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

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

namespace QuonMinigames {

/// Ways to touch the screen: as intended; in wild strokes back and forth, beside the target; quickly and everywhere,
/// even before anything is shown; with a thumb that rolls and rests for a moment; only in short taps.
enum class Hand : std::uint8_t { Careful, Child, Hasty, Trembling, Tapping };
ENUM_NAMES(Hand, Careful, Child, Hasty, Trembling, Tapping);

/// Plays crafts like a player who can't read: copies the hand of the tutorial. Without one, presses the button that
/// ends the step if it is shown, or else tries the first button of a row, or the object in the middle.
class OneFinger {
public:
    Hand hand = Hand::Careful;
    bool IsHasty() const { return hand == Hand::Hasty; }
    /// How often the player tries something else in a step before pressing the button that ends it.
    int patience = 0;
    /// The longest time in seconds for which the player didn't know what to do and was shown nothing.
    double longestWait = 0;

    OneFinger(Engine::Application& app, std::function<void()> frame) : app(app), frame(std::move(frame)) {}

    void Begin(Minigame& newCraft) {
        craft = &newCraft;
        lastWay.clear();
        before.clear();
        agains = sweeps = tries = deeds = 0;
    }
    bool IsOver() const { return !craft || craft->IsGoingToClose(); }
    std::string State() const {
        const auto* state = craft ? craft->Object().GetBelow<GameplayStateBase>() : nullptr;
        return state ? state->StateName() : "";
    }
    /// Does one thing, and returns its name.
    std::string Act() {
        if (std::string state = State(); std::exchange(before, state) != state)
            lastWay.clear(), sweeps = tries = deeds = 0;
        if (IsHasty()) Scribble();
        // After too many attempts in one step, skips it or ends it.
        constexpr int enough = 10;
        if (!IsOver() && ++deeds > enough)
            for (const auto& way : {craft->Panel().buttonSkip, craft->Panel().buttonApply})
                if (way->IsShown() && way->Object().IsActive()) return deeds = 0, Click(*way), Play(1), "enough";
        if (const Way way = WayOfHand(); !way.empty()) return Follow(lastWay = way), agains = 0, "hand";
        if (IsOver()) return "over";
        MainPanel& panel = craft->Panel();
        if (panel.buttonApply->IsShown() && ++tries > patience) return Click(*panel.buttonApply), "apply";
        for (const int row : {1, 2})
            if (panel.Group(row).Object().Get<HidingPart>()->IsShown() && panel.Group(row).Selection() < 0)
                return Click(panel.Group(row).Button(0)), "row";
        if (++agains % 3 == 0) {
            if (panel.Group(1).Object().Get<HidingPart>()->IsShown())
                return Click(panel.Group(1).Button(0)), "marked row";
            return WaitForHelp(), "wait";
        }
        if (!lastWay.empty()) return Follow(Elsewhere()), "again";
        const Base::Vector2 middle = app.screen.Size() / 2;
        return Drag({middle, middle + Base::Vector2(app.screen.Size().x / 6, 0)}, 0.5), "guess";
    }

    void Play(double seconds) {
        for (double time = 0; time < seconds; time += 1 / 60.0) frame();
    }
    void Drag(std::vector<Base::Vector2> points, double secondsEach) {
        Way way = {points.front()};
        for (const Base::Vector2 next : points) {
            const int steps = std::max(static_cast<int>(secondsEach * 60), 1);
            const Base::Vector2 from = way.back();
            for (int i = 1; i <= steps; ++i) way.push_back(Base::Mix(from, next, float(i) / float(steps)));
        }
        Stroke(std::move(way));
    }
    void Tap(Base::Vector2 place) { Drag({place}, hand == Hand::Trembling ? 0.15 : 0.03); }

private:
    using Way = std::vector<Base::Vector2>; // places of a finger, frame by frame

    float InHeights(float share) const { return share * app.screen.Size().y; }
    void Stroke(Way way) {
        const float length = (way.front() - way.back()).Length();
        const bool isTap = length < InHeights(0.02f) && way.size() < 20;
        if (hand == Hand::Tapping && !isTap) {
            constexpr std::size_t taps = 4, frames = 5;
            for (std::size_t i = 0; i < taps; ++i)
                Touch(Way(frames, way[(way.size() - 1) * i / (taps - 1)])), Play(0.1);
            return;
        }
        if (hand == Hand::Child && !isTap) {
            const Base::Vector2 miss = Base::Vector2(random.Float(-1, 1), random.Float(-1, 1)) * InHeights(0.03f);
            Way wild;
            for (int there = 0; there < 3; ++there) {
                for (std::size_t i = 0; i < way.size(); i += 2) wild.push_back(way[i] + miss);
                std::ranges::reverse(way);
            }
            way = std::move(wild);
        }
        Touch(way);
    }
    void Touch(const Way& way) {
        Base::Vector2 roll;
        const Base::Vector2 rolling = Base::Vector2(random.Float(-1, 1), random.Float(-1, 1)).Normalized();
        app.input.MoveMouse(way.front());
        app.input.PressMouse();
        frame();
        for (const Base::Vector2 place : way) {
            constexpr float far = 0.003f, trembling = 0.0005f;
            if (hand == Hand::Trembling) {
                if (roll.Length() < InHeights(far)) roll += rolling * InHeights(far / 12);
                roll += Base::Vector2(random.Float(-1, 1), random.Float(-1, 1)) * InHeights(trembling);
            }
            app.input.MoveMouse(place + roll);
            frame();
        }
        app.input.ReleaseMouse();
        frame();
    }
    void WaitForHelp() {
        constexpr double enough = 10;
        const std::string here = State();
        const auto isHelped = [&] {
            const auto* shown = SeenHand(); // hidden for a while after a touch
            const bool isHandSeen = shown && shown->Get<Engine::CanvasGroup>()->Alpha() > 0.5f;
            return IsOver() || State() != here || isHandSeen || craft->Panel().buttonApply->IsShown();
        };
        double waited = 0;
        for (; waited < enough && !isHelped(); waited += 1 / 60.0) frame();
        if (!IsOver()) longestWait = std::max(longestWait, waited); // when the craft ends, no help is needed
        Play(0.5);
    }

    static Base::Vector2 PlaceOf(const Engine::Component& part) {
        return part.Object().LocalToWorld(part.Object().Rectangle()->OwnRect().Center()).XY();
    }
    void Click(const Engine::Component& part) { Tap(PlaceOf(part)); }

    const Engine::SceneObject* SeenHand() const {
        if (IsOver()) return nullptr;
        for (const UITutorialWidget* widget : craft->Panel().Object().GetAllBelow<UITutorialWidget>())
            if (widget->Object().Get<Engine::CanvasGroup>()->Alpha() > 0.9f)
                return widget->Object().FindDescendant("Hand");
        return nullptr;
    }
    /// Returns the way of the tutorial's hand, frame by frame: 1.5 seconds of a hand that taps, or one whole drag.
    /// Empty if no hand is shown.
    Way WayOfHand() {
        Way way;
        if (SeenHand()) isTap = true;
        for (int i = 0; i < (isTap ? 90 : 180); ++i) {
            const Engine::SceneObject* seen = SeenHand();
            if (!seen) break;
            const bool isDragging = seen->FindDescendant("Trail")->IsActive();
            if (!isTap && !isDragging) break;
            if (isDragging && std::exchange(isTap, false)) way.clear();
            way.push_back(seen->Position().XY());
            frame();
        }
        return way;
    }
    void Follow(const Way& way) {
        for (int i = 0; i < 8 && isTap && !IsOver(); ++i) {
            const Engine::SceneObject* seen = SeenHand(); // the hand may move on
            Tap(seen ? seen->Position().XY() : way.back());
            Play(0.2);
        }
        if (!isTap && !IsOver()) Stroke(way);
    }
    /// Returns the last way again, or one that reaches further to all sides, to places that were not touched yet.
    Way Elsewhere() {
        Way way = lastWay;
        if (++sweeps % 2 == 0) return way;
        const float middle = app.screen.Size().x / 2, up = app.screen.Size().y * 0.045f * float(++sweeps % 9 - 4);
        const float aside = isTap ? random.Float(-0.2f, 0.2f) * app.screen.Size().x : 0;
        for (Base::Vector2& place : way)
            place = {middle + (place.x - middle) * (isTap ? 1 : 2.2f) + aside, place.y + up};
        return way;
    }
    /// Taps everywhere, except on the buttons that leave the craft.
    void Scribble() {
        const Base::Vector2 size = app.screen.Size();
        for (int i = 0; i < 12 && !IsOver(); ++i) {
            MainPanel& panel = craft->Panel();
            Base::Vector2 at(random.Float(0.1f, 0.9f) * size.x, random.Float(0.05f, 0.85f) * size.y);
            if (i % 4 == 1) at = PlaceOf(*panel.buttonApply);
            const ButtonGroup& row = panel.Group(1);
            if (i % 4 == 3 && row.Count() > 0)
                at = PlaceOf(row.Button(std::size_t(random.Integer(0, int(row.Count())))));
            for (int tap = 0; tap < 2; ++tap) {
                Tap(at);
                Play(0.03);
            }
        }
    }

    Engine::Application& app;
    const std::function<void()> frame;
    Engine::Ref<Minigame> craft;
    Base::Random random{7};
    std::string before; // name of the last step
    Way lastWay;        // in this step
    bool isTap = false;
    int agains = 0, sweeps = 0, tries = 0, deeds = 0; // tries and deeds: in this step
};

} // namespace QuonMinigames
