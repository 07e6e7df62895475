#include "minigames/framework/ui/AnnouncersScreen.h"

#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/scene/Copy.h"
#include "engine/time/Clock.h"
#include "engine/ui/RectTransform.h"
#include "minigames/framework/ExternalServices.h"

namespace QuonMinigames {

void Announcer::Init(const AnnouncerData& data, bool isTapToContinueNeeded, bool isButtonNeeded,
                     std::function<void()> newCallback) {
    text->SetText(TextOf(Engine::App().random.Pick(data.texts)));
    text->SetFontSize(float(data.textSize));
    text->SetColor(data.color);
    auto& place = *text->Object().Rectangle();
    if (data.placementType != AnnouncerData::PlacementType::None) {
        const float height = data.placementType == AnnouncerData::PlacementType::Top      ? 1
                             : data.placementType == AnnouncerData::PlacementType::Bottom ? 0
                                                                                          : 0.5f;
        place.SetAnchors({0, height}, {1, height});
        place.SetPivot({0.5f, 0.5f});
    }
    place.SetAnchoredPosition(data.textPlacement.XY());
    tapToContinueText->Object().SetActive(isTapToContinueNeeded);
    button->Object().SetActive(isButtonNeeded);

    Object().Get<Engine::CanvasGroup>()->SetAlpha(0);
    times = data;
    callback = std::move(newCallback);
    state = State::Wait;
    connections += button->Clicked.Subscribe([this] {
        state = State::Out;
        if (const auto tell = std::exchange(callback, {})) tell();
    });
}

void Announcer::GoOn(State next) {
    state = next;
    currentTime = 0;
}

void Announcer::Update() {
    if (state == State::None) return;
    currentTime += Engine::App().clock.Delta();
    auto& group = *Object().Get<Engine::CanvasGroup>();
    const auto shareOf = [this](float seconds) { return seconds > 0 ? Base::Clamp01(currentTime / seconds) : 1; };
    switch (state) {
    case State::Wait:
        if (currentTime >= times.appearDelay) state = State::In;
        break;
    case State::In:
        group.SetAlpha(shareOf(times.inTime));
        if (currentTime >= times.inTime)
            GoOn(callback || button->Object().IsActive() ? State::StayCallBack : State::Stay);
        break;
    case State::Stay:
        if (currentTime >= times.stayTime) GoOn(State::Out);
        break;
    case State::Out:
        group.SetAlpha(1 - shareOf(times.outTime));
        if (currentTime < times.outTime) break;
        GoOn(State::None);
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
    constexpr float longest = 5; // seconds
    Engine::Copy(*winFx, &Object()).DestroyAfter(longest);
}

} // namespace QuonMinigames
