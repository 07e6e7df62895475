/*
 * Shows one card for each minigame, then sends the cards to the tasks button and hides the window.
 * Show() clears what an earlier run left, creates the cards and starts Play(), which animates them
 * in and waits for a touch; FlyToTasks() then animates them out. Both routines work on cards and
 * cardAnimation, so Clear() has to run before new cards are added. notifyFinished is emptied as it
 * is called, be it by Play() or by Clear(), and so runs once for each Show().
 */
#include "features/announcement/AnnouncementWindow.h"

#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/scene/Copy.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/time/Ask.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/UiMoves.h"
#include "meta/screens/MetaButtons.h"
#include "meta/screens/MetaScreen.h"
#include "ui/frames/UiManager.h"
#include "widgets/Flights.h"
#include "widgets/ScreenTitle.h"

namespace Dodi {

using Base::Vector3;
using Engine::Ease;

void MinigameView::Initialize(const MinigameViewData& data) const {
    icon->SetSprite(data.Icon);
    title->SetText(Engine::Translate(data.LocalizationKey));
}

void AnnouncementWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, backdrop, windowTitle, cardsRoot, cardSample, continueButton, pressToOpen, places, fadeStartValue,
           fadeValue, fadeInFadeOutDuration);
}

// Keeps the title's scale, since FlyToTasks() shrinks the title to zero and Play() needs a value
// to restore.
void AnnouncementWindow::OnInitialize() { titleScale = windowTitle->Object().LocalScale(); }

// Stops the routines and the sequence before the cards go, so that neither works on a destroyed
// card. The callback comes last and leaves the field first: if it leads back here, the field is
// empty and it isn't called again.
void AnnouncementWindow::Clear() {
    StopRoutines();
    cardAnimation.Kill();
    for (auto& card : cards)
        if (card) card->Destroy();
    cards.clear();
    if (const auto notify = std::exchange(notifyFinished, {})) notify();
}

void AnnouncementWindow::Show(const std::vector<MinigameViewData>& minigames, std::function<void()> onFinish) {
    Clear(); // removes the cards of an earlier announcement
    AddCards(minigames);
    notifyFinished = std::move(onFinish);
    StartRoutine(Play());
}

/// Creates the cards at scale 0 in the middle of the window. Play() moves them to their places as they appear.
void AnnouncementWindow::AddCards(const std::vector<MinigameViewData>& minigames) {
    for (const MinigameViewData& minigame : minigames) {
        auto& card = Engine::Copy(*cardSample, cardsRoot.Get());
        card.Initialize(minigame);
        card.Object().SetLocalScale(Vector3::Zero);
        cards.emplace_back(&card.Object());
    }
}

Engine::Routine AnnouncementWindow::Play() {
    continueButton->SetInteractable(false);
    if (backdrop) backdrop->SetAlpha(fadeStartValue);
    if (pressToOpen) pressToOpen->SetAlpha(0);
    windowTitle->Object().SetLocalScale(titleScale);
    windowTitle->PrepareAppearAnimation();
    if (backdrop) co_await Engine::FadeTo(*backdrop, fadeValue, fadeInFadeOutDuration);
    co_await windowTitle->PlayAppearAnimation();

    const std::size_t count = cards.size();
    // With 5 lists, 3 cards use index 2, while 0 or 7 cards use index 0. at() throws if places is
    // empty, so at least one list is needed.
    const auto& positions = places.at(count >= 1 && count <= places.size() ? count - 1 : 0);
    cardAnimation = Engine::NewSequence();
    for (std::size_t i = 0; i < count; ++i) {
        // The third card (i = 2) starts at 0.6 s, ends its pop-in at 0.75 s and its move at 0.95
        // s.
        const float startTime = 0.5f + 0.05f * static_cast<float>(i);
        // Cards beyond the end of the list share its first place.
        const Base::Vector2 position = positions.at(i < positions.size() ? i : 0);
        cardAnimation.Insert(startTime, Engine::PopIn(*cards[i], 0.15f));
        cardAnimation.Insert(startTime,
                             Engine::MoveLocalTo(*cards[i], {position.x, position.y, 0}, 0.35f).SetEase(Ease::OutBack));
    }
    cardAnimation.TieTo(Object());
    co_await cardAnimation;
    if (pressToOpen) co_await Engine::FadeTo(*pressToOpen, 1, 0.3f);

    continueButton->SetInteractable(true);
    co_await Engine::Ask<>([this](auto onTouched) { click = continueButton->Clicked.Subscribe(onTouched); });
    continueButton->SetInteractable(false);
    // The flight is a routine of its own, so the callback below doesn't wait for its end.
    StartRoutine(FlyToTasks());
    std::exchange(notifyFinished, {})();
}

Engine::Routine AnnouncementWindow::FlyToTasks() {
    const Engine::Ref screen(Ui().FindActiveFrame<MetaScreen>("MetaScreen"));
    // These three animations aren't awaited; they run beside the flight of the cards.
    if (pressToOpen) Engine::FadeTo(*pressToOpen, 0, 0.3f);
    if (backdrop) Engine::FadeTo(*backdrop, 0, fadeInFadeOutDuration);
    Engine::ScaleTo(windowTitle->Object(), Vector3::Zero, 0.3f);
    cardAnimation = Engine::NewSequence();
    for (std::size_t i = 0; screen && i < cards.size(); ++i) {
        const auto& card = cards[i];
        // The fourth card leaves at 0.3 s. The callback holds its own references and tests them,
        // because the card or the screen may be gone by the time it runs.
        cardAnimation.Insert(0.1f * static_cast<float>(i),
                             FlyTo(*card, screen->TasksButton().Object(), "flights/Card").OnComplete([card, screen] {
                                 if (card) card->SetActive(false);
                                 if (screen) screen->TasksButton().InEffect();
                             }));
    }
    if (!screen || cards.empty()) cardAnimation.AppendPause(fadeInFadeOutDuration); // waits for the backdrop
    cardAnimation.TieTo(Object());
    co_await cardAnimation;
    Ui().HideActiveFrame(*this);
}

} // namespace Dodi
