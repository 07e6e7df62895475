#include "base/Interpolation.h"
#include "engine/app/Application.h"
#include "engine/content/ComponentClasses.h"
#include "engine/motion/Moves.h"
#include "engine/scene/SceneObject.h"
#include "engine/text/Text.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/screen/windows/WindowControls.h"

#include <algorithm>
#include <cmath>

namespace Puzzle::Match3 {

namespace {

using Base::Vector2;
using Engine::Ref;

class NarratorPresenter final : public UIWindowControlBase, public ITutorialNarratorPresenter {
public:
    void Setup(Vector2 position, const std::string& textId, CharacterSkin skin) override {
        text->SetText(GetText(textId));
        thief->SetActive(skin == CharacterSkin::Thief);
        bubble->Object().SetPosition({position.x, position.y, bubble->Object().Position().z});
        // It stays on the screen.
        const Vector2 room = (Object().Rectangle()->Size() - bubble->Size()) / 2 - margin;
        const Vector2 wanted = bubble->Object().LocalPosition().XY();
        bubble->Object().SetLocalPosition({std::clamp(wanted.x, std::min(-room.x, 0.0f), std::max(room.x, 0.0f)),
                                           std::clamp(wanted.y, std::min(-room.y, 0.0f), std::max(room.y, 0.0f))});
    }
    void Show() override {
        UIWindowControlBase::Show();
        Engine::Pulse(*character);
    }
    void Hide() override { Close(); }

    void Describe(Base::Fields& f) override {
        f("bubble", bubble)("text", text)("character", character)("thief", thief)("margin", margin);
    }

private:
    Ref<Engine::RectTransform> bubble;
    Ref<Engine::Text> text;
    Ref<Engine::SceneObject> character, thief; // what makes one of the narrator
    Vector2 margin{20, 20};
};

class TutorialFingerPresenter final : public UIWindowControlBase, public ITutorialFingerPresenter {
public:
    void StartTap(Vector2 at) override { StartSwipe(at, at); }
    void StartSwipe(Vector2 newFrom, Vector2 newTo) override {
        from = newFrom;
        to = newTo;
        if (CurrentState() == UIWindowState::Visible) return;
        time = 0;
        Show();
        Move();
    }
    void Hide() override { Close(); }

    void Describe(Base::Fields& f) override { f("hand", hand)("moveTime", moveTime)("pauseTime", pauseTime); }

protected:
    void Update() override {
        time = std::fmod(time + Engine::App().clock.Delta(), 2 * PressTime + moveTime + pauseTime);
        Move();
    }

private:
    static constexpr float PressTime = 0.25f;

    /// It comes down, moves, and lifts off again.
    void Move() {
        const auto share = [this](float start, float duration) {
            return std::clamp((time - start) / duration, 0.0f, 1.0f);
        };
        const float eased = Base::SmoothStep(share(PressTime, moveTime));
        const float pressed = share(0, PressTime) - share(PressTime + moveTime, PressTime);
        const Vector2 at = from + (to - from) * eased;
        hand->Object().SetPosition({at.x, at.y, hand->Object().Position().z});
        hand->Object().SetLocalScale(Base::Vector3(1, 1, 1) * (1.2f - 0.2f * pressed));
        hand->SetAlpha(pressed);
    }

    Ref<Engine::CanvasGroup> hand;
    float moveTime = 0.6f, pauseTime = 0.3f; // in seconds
    Vector2 from, to;
    float time = 0;
};

} // namespace

void AddGuideWindows(Engine::ComponentClasses& classes) { classes.Add<NarratorPresenter, TutorialFingerPresenter>(); }

} // namespace Puzzle::Match3
