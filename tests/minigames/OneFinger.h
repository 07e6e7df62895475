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
        lastPath.clear();
        lastState.clear();
        attemptsWithoutHand = variations = otherAttempts = actions = 0;
    }
    bool IsOver() const { return !craft || craft->IsGoingToClose(); }
    std::string State() const {
        const auto* state = craft ? craft->Object().GetBelow<GameplayStateBase>() : nullptr;
        return state ? state->StateName() : "";
    }
    /// Does one thing, and returns its name.
    std::string Act() {
        const std::string state = State();
        if (state != lastState) {
            lastState = state;
            lastPath.clear();
            variations = otherAttempts = actions = 0;
        }
        if (IsHasty()) TapEverywhere();
        if (EndStepAfterTooManyActions()) return "enough";
        if (const Path path = FindHandPath(); !path.empty()) {
            lastPath = path;
            Follow(path);
            attemptsWithoutHand = 0;
            return "hand";
        }
        if (IsOver()) return "over";
        MainPanel& panel = craft->Panel();
        if (panel.buttonApply->IsShown() && ++otherAttempts > patience) {
            Click(*panel.buttonApply);
            return "apply";
        }
        for (const int row : {1, 2})
            if (panel.Group(row).Object().Get<HidingPart>()->IsShown() && panel.Group(row).Selection() < 0) {
                Click(panel.Group(row).Button(0));
                return "row";
            }
        if (++attemptsWithoutHand % 3 == 0) {
            if (panel.Group(1).Object().Get<HidingPart>()->IsShown()) {
                Click(panel.Group(1).Button(0));
                return "marked row";
            }
            WaitForHelp();
            return "wait";
        }
        if (!lastPath.empty()) {
            Follow(VaryLastPath());
            return "again";
        }
        const Base::Vector2 middle = app.screen.Size() / 2;
        Drag({middle, middle + Base::Vector2(app.screen.Size().x / 6, 0)}, 0.5);
        return "guess";
    }

    void Play(double seconds) {
        for (double time = 0; time < seconds; time += 1 / 60.0) frame();
    }
    void Drag(std::vector<Base::Vector2> points, double secondsEach) {
        Path path = {points.front()};
        for (const Base::Vector2 next : points) {
            const int steps = std::max(static_cast<int>(secondsEach * 60), 1);
            const Base::Vector2 from = path.back();
            for (int i = 1; i <= steps; ++i) path.push_back(Base::Mix(from, next, float(i) / float(steps)));
        }
        MoveLikeHand(std::move(path));
    }
    void Tap(Base::Vector2 place) { Drag({place}, hand == Hand::Trembling ? 0.5 : 0.03); }

private:
    using Path = std::vector<Base::Vector2>; // positions of a finger, frame by frame

    /// After too many actions in one step, presses the button that skips it or ends it. Returns whether it did so.
    bool EndStepAfterTooManyActions() {
        constexpr int maxActions = 10;
        if (IsOver() || ++actions <= maxActions) return false;
        for (const auto& button : {craft->Panel().buttonSkip, craft->Panel().buttonApply})
            if (button->IsShown() && button->Object().IsActive()) {
                actions = 0;
                Click(*button);
                Play(1);
                return true;
            }
        return false;
    }
    /// Converts a fraction of the screen's height to pixels.
    float InHeights(float fraction) const { return fraction * app.screen.Size().y; }
    /// Moves a finger along the path, with the mistakes that this kind of hand makes.
    void MoveLikeHand(Path path) {
        const float length = (path.front() - path.back()).Length();
        const bool isTap = length < InHeights(0.02f) && path.size() < 60;
        if (hand == Hand::Tapping && !isTap) {
            constexpr std::size_t tapCount = 4, framesPerTap = 5;
            for (std::size_t i = 0; i < tapCount; ++i) {
                MoveFinger(Path(framesPerTap, path[(path.size() - 1) * i / (tapCount - 1)]));
                Play(0.1);
            }
            return;
        }
        if (hand == Hand::Child && !isTap) {
            const Base::Vector2 offset = Base::Vector2(random.Float(-1, 1), random.Float(-1, 1)) * InHeights(0.03f);
            Path zigzag;
            for (int pass = 0; pass < 3; ++pass) {
                for (std::size_t i = 0; i < path.size(); i += 2) zigzag.push_back(path[i] + offset);
                std::ranges::reverse(path);
            }
            path = std::move(zigzag);
        }
        MoveFinger(path);
    }
    void MoveFinger(const Path& path) {
        Base::Vector2 roll;
        const Base::Vector2 rollDirection = Base::Vector2(random.Float(-1, 1), random.Float(-1, 1)).Normalized();
        app.input.MoveMouse(path.front());
        app.input.PressMouse();
        frame();
        for (const Base::Vector2 place : path) {
            constexpr float maxRoll = 0.015f, tremble = 0.0005f;
            if (hand == Hand::Trembling) {
                if (roll.Length() < InHeights(maxRoll)) roll += rollDirection * InHeights(maxRoll / 12);
                roll += Base::Vector2(random.Float(-1, 1), random.Float(-1, 1)) * InHeights(tremble);
            }
            app.input.MoveMouse(place + roll);
            frame();
        }
        app.input.ReleaseMouse();
        frame();
    }
    /// Waits until a hint or a button shows how to go on, for 10 seconds at most.
    void WaitForHelp() {
        constexpr double maxWait = 10;
        const std::string startState = State();
        const auto canContinue = [&] {
            const auto* shown = FindVisibleHand(); // hidden for a while after a touch
            const bool isHandSeen = shown && shown->Get<Engine::CanvasGroup>()->Alpha() > 0.5f;
            return IsOver() || State() != startState || isHandSeen || craft->Panel().buttonApply->IsShown();
        };
        double waited = 0;
        for (; waited < maxWait && !canContinue(); waited += 1 / 60.0) frame();
        if (!IsOver()) longestWait = std::max(longestWait, waited); // when the craft ends, no help is needed
        Play(0.5);
    }

    static Base::Vector2 PlaceOf(const Engine::Component& part) {
        return part.Object().LocalToWorld(part.Object().Rectangle()->OwnRect().Center()).XY();
    }
    void Click(const Engine::Component& part) { Tap(PlaceOf(part)); }

    const Engine::SceneObject* FindVisibleHand() const {
        if (IsOver()) return nullptr;
        for (const UITutorialWidget* widget : craft->Panel().Object().GetAllBelow<UITutorialWidget>())
            if (widget->Object().Get<Engine::CanvasGroup>()->Alpha() > 0.9f)
                return widget->Object().FindDescendant("Hand");
        return nullptr;
    }
    /// Returns the path of the tutorial's hand: 1.5 seconds of a hand that taps, or one whole drag.
    /// Empty if no hand is shown.
    Path FindHandPath() {
        Path path;
        if (FindVisibleHand()) isTap = true;
        for (int i = 0; i < (isTap ? 90 : 180); ++i) {
            const Engine::SceneObject* seen = FindVisibleHand();
            if (!seen) break;
            const bool isDragging = seen->FindDescendant("Trail")->IsActive();
            if (!isTap && !isDragging) break;
            if (isDragging && std::exchange(isTap, false)) path.clear();
            path.push_back(seen->Position().XY());
            frame();
        }
        return path;
    }
    void Follow(const Path& path) {
        for (int i = 0; i < 8 && isTap && !IsOver(); ++i) {
            const Engine::SceneObject* seen = FindVisibleHand(); // the hand may move on
            Tap(seen ? seen->Position().XY() : path.back());
            Play(0.2);
        }
        if (!isTap && !IsOver()) MoveLikeHand(path);
    }
    /// Returns the last path, but wider and at another height each time, so that it reaches places that were not
    /// touched yet.
    Path VaryLastPath() {
        Path path = lastPath;
        ++variations;
        const float middle = app.screen.Size().x / 2;
        const float rise = app.screen.Size().y * 0.045f * float(2 * variations % 9 - 4);
        const float shift = isTap ? random.Float(-0.2f, 0.2f) * app.screen.Size().x : 0;
        for (Base::Vector2& place : path)
            place = {middle + (place.x - middle) * (isTap ? 1 : 2.2f) + shift, place.y + rise};
        return path;
    }
    /// Taps everywhere, except on the buttons that leave the craft.
    void TapEverywhere() {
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
    std::string lastState; // name of the last step
    Path lastPath;         // in this step
    bool isTap = false;
    int attemptsWithoutHand = 0, variations = 0, otherAttempts = 0, actions = 0; // otherAttempts, actions: in this step
};

} // namespace QuonMinigames
