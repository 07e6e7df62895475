/*
 * Windows that guide the player: a narrator with a speech bubble, and a hand that shows a tap or a
 * swipe. Callers give positions in world coordinates, which are converted to the window's own
 * space just before use. Both windows hide their content before they close.
 */
#include "engine/content/ComponentClasses.h"
#include "engine/scene/SceneObject.h"
#include "match3/screen/goals/SkeletonCharacterAnimator.h"
#include "match3/screen/guide/TutorialArrow.h"
#include "match3/screen/guide/TutorialBubble.h"
#include "match3/screen/guide/TutorialHand.h"
#include "match3/screen/windows/RegisterWindows.h"
#include "match3/screen/windows/TextSubstrateSizeFilter.h"
#include "match3/screen/windows/UIWindowControlBase.h"
#include "match3/screen/windows/WindowControls.h"

namespace Puzzle::Match3 {

namespace {

using Base::Vector2;
using Engine::Ref;

class NarratorPresenter final : public UIWindowControlBase, public ITutorialNarratorPresenter {
public:
    // The text and position are only stored until Show(), while the skin is applied at once.
    void Setup(Vector2 newPosition, const std::string& textId, CharacterSkin skin) override {
        position = newPosition;
        text = GetText(textId);
        character->SetSkin(skin);
    }
    void Show() override {
        UIWindowControlBase::Show();
        // The bubble has to speak before MoveTo(), which skips the placement while the bubble
        // isn't shown.
        bubble->Say(text);
        MoveTo(position);
        character->SetAnimation(CharacterAnimationState::Neutral, true);
    }
    void MoveTo(Vector2 newPosition) override {
        // Kept even if the bubble is hidden, so that the next Show() uses the latest position.
        position = newPosition;
        if (bubble->IsShown()) bubble->PlaceAtHeight(Object().WorldToLocal(Base::Vector3(position)).XY());
    }
    void Hide() override {
        bubble->Hide();
        Close();
    }

    void Describe(Base::Fields& f) override { FIELDS(f, bubble, character); }

private:
    Ref<TutorialBubble> bubble;
    Ref<SkeletonCharacterAnimator> character;
    std::string text;
    Vector2 position;
};

class TutorialFingerPresenter final : public UIWindowControlBase, public ITutorialFingerPresenter {
public:
    void StartTap(Vector2 at) override { Start(TutorialHandAnimationType::Tap, at, at); }
    void StartSwipe(Vector2 from, Vector2 to) override {
        // A swipe without distance would be a move on the spot, so it is shown as a tap.
        Start(from == to ? TutorialHandAnimationType::Tap : TutorialHandAnimationType::Move, from, to);
    }
    void Hide() override {
        hand->Hide();
        Close();
    }

    void Describe(Base::Fields& f) override { FIELDS(f, hand); }

private:
    void Start(TutorialHandAnimationType type, Vector2 from, Vector2 to) {
        // The window opens with the first gesture; later ones reuse it and only change the hand.
        if (CurrentState() != UIWindowState::Visible) Show();
        const auto local = [this](Vector2 point) { return Object().WorldToLocal(Base::Vector3(point)).XY(); };
        hand->Show(type, local(from), local(to));
    }

    Ref<TutorialHand> hand;
};

} // namespace

void AddGuideWindows(Engine::ComponentClasses& classes) {
    // Bubble, hand, arrow and character are registered along with the windows, as they are
    // components of their own.
    classes.Add<NarratorPresenter, SkeletonCharacterAnimator, TutorialFingerPresenter, TutorialArrow, TutorialBubble,
                TextSubstrateSizeFilter, TutorialHand>();
}

} // namespace Puzzle::Match3
