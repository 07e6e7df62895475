/*
 * Fills the window of a merge event and runs the tutorial that points at the event's button.
 * Whether `timeLeft` is set decides which form the window takes: an invitation with a timer, or a
 * notice with the required level.
 */
#include "features/merge/MergeStartWindow.h"

#include "base/Text.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Image.h"
#include "features/common/EventWidget.h"
#include "ui/widgets/Appearing.h"
#include "ui/widgets/LiveText.h"

namespace Dodi {

void MergeStartWindow::Describe(Base::Fields& f) {
    QuestionWindow::Describe(f);
    FIELDS(f, eventNameText, eventDescriptionText, playButtonText, picture, place, timer, panel, animationSpeed);
}

void MergeStartWindow::OnShow() {
    QuestionWindow::OnShow();
    FrameAnimationTweener::PlayAppearAnimation(*this, panel.Get(), animationSpeed);
}

void MergeStartWindow::Fill(const Content& content) {
    const bool isLocked = !content.timeLeft;
    const std::string name = Engine::Translate(content.eventName);
    eventNameText->SetText(name);
    picture->SetSprite(Engine::App().content.Load<Engine::Sprite>(content.emblem));
    place->SetSprite(Engine::App().content.Load<Engine::Sprite>(content.place));
    // The level is formatted in before the event name is inserted, so braces in a translated name
    // are never read as places for values.
    std::string description = isLocked ? Base::Format(Engine::Translate("eventsannouncer.info"), content.level)
                                       : Engine::Translate("merge.start.text");
    static constexpr std::string_view NamePlace = "{EVENT_NAME}";
    // Only the first place is replaced, and a text without one stays as it is. "Join
    // {EVENT_NAME}!" becomes "Join Bakery!" for an event named Bakery.
    if (const auto at = description.find(NamePlace); at != description.npos)
        description.replace(at, NamePlace.size(), name);
    eventDescriptionText->SetText(std::move(description));
    playButtonText->SetText(Engine::Translate(isLocked ? "general.continue" : "pvp.play"));
    timer->Object().SetActive(!isLocked);
    // For a locked event `timeLeft` is an empty function, which would throw when called.
    if (!isLocked) timer->Show(content.timeLeft);
}

void MergeButtonTutorial::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, tips);
}

void MergeButtonTutorial::Show(const Engine::SceneObject& button, const std::string& text,
                               std::function<void()> onTouched) {
    // The routine continues after this method has returned, so it owns copies of the text and the
    // callback instead of referring to the arguments. The spots are worked out before it starts.
    StartRoutine(
        [this, text, spots = SpotsOfEventButton(button), onTouched = std::move(onTouched)]() -> Engine::Routine {
            co_await tips->Tell({.text = text, .spots = spots, .look = {.Arrow = TutorialArrowDirection::Up}});
            onTouched();
        });
}

} // namespace Dodi
