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
    FIELDS(f, backdrop, windowTitle, picture, cardsRoot, cardSample, continueButton, pressToOpen, craftsText, places,
           fadeInFadeOutDuration, cardsDelay, pictureGrowth);
}

void AnnouncementWindow::Clear() {
    StopRoutines();
    hurry.Stop();
    moves.Kill();
    for (auto& card : cards)
        if (card) card->Destroy();
    cards.clear();
    if (const auto tell = std::exchange(finish, {})) tell();
}

void AnnouncementWindow::Show(std::shared_ptr<Engine::Sprite> room, const std::vector<MinigameViewData>& minigames,
                              std::function<void()> onFinish) {
    Clear(); // those of another room
    picture->SetSprite(std::move(room));
    AddCards(minigames);
    finish = std::move(onFinish);
    StartRoutine(Play());
}

/// In the middle; they go to their places as they appear.
void AnnouncementWindow::AddCards(const std::vector<MinigameViewData>& minigames) {
    for (const MinigameViewData& minigame : minigames) {
        auto& card = Engine::Copy(*cardSample, cardsRoot.Get());
        card.Initialize(minigame);
        card.Object().SetLocalScale(Vector3::Zero);
        cards.emplace_back(&card.Object());
    }
}

Engine::Routine AnnouncementWindow::Play() {
    click = continueButton->Clicked.Subscribe([this] { hurry.Start(); });
    backdrop->SetAlpha(0);
    pressToOpen->SetAlpha(0);
    craftsText->SetAlpha(0);
    windowTitle->Object().SetLocalScale(Vector3::One);
    windowTitle->PrepareAppearAnimation();
    Engine::SceneObject& room = picture->Object();
    room.SetLocalScale(Vector3::Zero);
    picture->SetAlpha(1);
    co_await Engine::FadeTo(*backdrop, 1, fadeInFadeOutDuration);
    Engine::PopIn(room, 0.5f).TieTo(room);
    co_await windowTitle->PlayAppearAnimation();

    const std::size_t count = cards.size();
    const auto& own = places.at(count >= 1 && count <= places.size() ? count - 1 : 0);
    moves = Engine::NewSequence();
    if (count > 0) moves.Insert(cardsDelay, Engine::FadeTo(*craftsText, 1, 0.2f)); // it speaks of the cards
    for (std::size_t i = 0; i < count; ++i) {
        const float at = cardsDelay + 0.05f * static_cast<float>(i);
        const Base::Vector2 place = own.at(i < own.size() ? i : 0);
        moves.Insert(at, Engine::PopIn(*cards[i], 0.15f));
        moves.Insert(at, Engine::MoveLocalTo(*cards[i], {place.x, place.y, 0}, 0.35f).SetEase(Ease::OutBack));
    }
    moves.TieTo(Object());
    co_await moves;
    co_await Engine::FadeTo(*pressToOpen, 1, 0.3f);

    hurry.Stop(); // from now on he wants to see his room, and where his crafts are
    co_await Engine::Ask<>([this](auto touched) { click = continueButton->Clicked.Subscribe(touched); });
    StartRoutine(FlyToTasks());
    std::exchange(finish, {})();
}

Engine::Routine AnnouncementWindow::FlyToTasks() {
    const Engine::Ref screen(Ui().FindActiveFrame<MetaScreen>("MetaScreen"));
    Engine::FadeTo(*pressToOpen, 0, 0.3f);
    Engine::ScaleTo(windowTitle->Object(), Vector3::Zero, 0.3f);
    moves = Engine::NewSequence();
    moves.Append(Engine::FadeTo(*backdrop, 0, fadeInFadeOutDuration));
    moves.Insert(0, Engine::FadeTo(*picture, 0, fadeInFadeOutDuration));
    moves.Insert(0, Engine::ScaleTo(picture->Object(), Vector3::One * pictureGrowth, fadeInFadeOutDuration));
    for (std::size_t i = 0; screen && i < cards.size(); ++i) {
        const auto& card = cards[i];
        moves.Insert(0.1f * static_cast<float>(i),
                     FlyTo(*card, screen->TasksButton().Object(), "flights/Card").OnComplete([card, screen] {
                         if (card) card->SetActive(false);
                         if (screen) screen->TasksButton().InEffect();
                     }));
    }
    moves.TieTo(Object());
    co_await moves;
    Ui().HideActiveFrame(*this);
}

} // namespace Dodi
