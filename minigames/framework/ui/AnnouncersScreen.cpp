/*
 * Shows texts that fade in, stay and fade out, each on its own copy of a template that destroys
 * itself at the end. Init fills the copy and sets the first state, and Update then leads it from
 * state to state by the time that has passed. A click on the button leads straight to fading out.
 */
#include "minigames/framework/ui/AnnouncersScreen.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/scene/Copy.h"
#include "engine/time/Clock.h"
#include "engine/ui/RectTransform.h"
#include "minigames/framework/MinigameTexts.h"

namespace QuonMinigames {

void Announcer::Init(const AnnouncerData& data, bool isTapToContinueNeeded, bool isButtonNeeded,
                     std::function<void()> newCallback) {
    text->SetText(TextOf(Engine::App().random.Pick(data.texts)));
    text->SetFontSize(float(data.textSize));
    text->SetColor(data.color);
    auto& rect = *text->Object().Rectangle();
    // With None, the anchors and pivot of the template stay as they are.
    if (data.placementType != AnnouncerData::PlacementType::None) {
        const float height = data.placementType == AnnouncerData::PlacementType::Top      ? 1
                             : data.placementType == AnnouncerData::PlacementType::Bottom ? 0
                                                                                          : 0.5f;
        rect.SetAnchors({0, height}, {1, height});
        rect.SetPivot({0.5f, 0.5f});
    }
    rect.SetAnchoredPosition(data.textPlacement.XY());
    tapToContinueText->Object().SetActive(isTapToContinueNeeded);
    button->Object().SetActive(isButtonNeeded);

    // Keeps the text unseen until the delay is over, since Update sets no alpha while it waits.
    Object().Get<Engine::CanvasGroup>()->SetAlpha(0);
    settings = data;
    callback = std::move(newCallback);
    state = State::Wait;
    connections += button->Clicked.Subscribe([this] {
        state = State::Out; // `currentTime` goes on, so that a late click ends the text at once
        // The callback is emptied before it is called, so further clicks during the fade don't run
        // it again.
        if (const auto done = std::exchange(callback, {})) done();
    });
}

void Announcer::SetState(State next) {
    state = next;
    currentTime = 0;
}

void Announcer::Update() {
    if (state == State::None) return;
    currentTime += Engine::App().clock.Delta();
    auto& group = *Object().Get<Engine::CanvasGroup>();
    // A duration of 0 counts as finished, which avoids a division by zero.
    const auto progressOf = [this](float seconds) { return seconds > 0 ? Base::Clamp01(currentTime / seconds) : 1; };
    switch (state) {
    case State::Wait: // `currentTime` isn't reset at its end, so that the delay is a part of `inTime`
        // With a delay of 0.2 and an `inTime` of 0.5, the text first appears with an alpha of
        // about 0.4 and is full 0.3 seconds later.
        if (currentTime >= settings.appearDelay) state = State::In;
        break;
    case State::In:
        group.SetAlpha(progressOf(settings.inTime));
        if (currentTime >= settings.inTime)
            SetState(callback || button->Object().IsActive() ? State::StayCallBack : State::Stay);
        break;
    case State::Stay:
        if (currentTime >= settings.stayTime) SetState(State::Out);
        break;
    case State::Out:
        group.SetAlpha(1 - progressOf(settings.outTime));
        if (currentTime < settings.outTime) break;
        // Makes any further Update return at once.
        SetState(State::None);
        Object().Destroy();
        break;
    default: break; // until the button is clicked
    }
}

void AnnouncersScreen::PlayAnnouncer(const AnnouncerData& data, bool isTapToContinueNeeded, bool isButtonNeeded,
                                     std::function<void()> callback) {
    Engine::Copy(*announcerPrefab, &Object()).Init(data, isTapToContinueNeeded, isButtonNeeded, std::move(callback));
}

void AnnouncersScreen::PlayWinFx() {
    constexpr float lifeTime = 5; // seconds
    Engine::Copy(*winFx, &Object()).DestroyAfter(lifeTime);
}

} // namespace QuonMinigames
