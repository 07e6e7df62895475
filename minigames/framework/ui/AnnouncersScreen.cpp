#include "minigames/framework/ui/AnnouncersScreen.h"

#include "base/Random.h"
#include "engine/app/Application.h"
#include "engine/scene/Copy.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiMoves.h"
#include "minigames/framework/ExternalServices.h"

namespace QuonMinigames {

void Announcer::Init(const AnnouncerData& data, bool isTapToContinueNeeded, bool isButtonNeeded,
                     std::function<void()> callback) {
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

    auto& group = *Object().Get<Engine::CanvasGroup>();
    group.SetAlpha(0);
    const auto isTapped = std::make_shared<bool>(false);
    const bool waits = isButtonNeeded || callback;
    connections += button->Clicked.Subscribe([isTapped, callback = std::move(callback)] {
        if (!std::exchange(*isTapped, true) && callback) callback();
    });
    StartRoutine([this, &group, isTapped, waits, data]() -> Engine::Routine {
        co_await Engine::Seconds(data.appearDelay);
        co_await Engine::FadeTo(group, 1, data.inTime);
        if (waits)
            co_await Engine::Until([isTapped] { return *isTapped; });
        else
            co_await Engine::Seconds(data.stayTime);
        co_await Engine::FadeTo(group, 0, data.outTime);
        Object().Destroy();
    });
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
