#include "minigames/pottery/tournament/LikesTournamentMainScreen.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Tween.h"
#include "engine/text/Languages.h"
#include "engine/time/Routine.h"
#include "ui/widgets/TimeStringBuilder.h"

namespace QuonMinigames::PotterPvP {

// --- the clock

void SculptingScreen::Describe(Base::Fields& f) {
    FIELDS(f, timerGroup, timerText, buyGroup, buyText, buyButton, shade);
}

void SculptingScreen::Created() {
    if (shade) shade->SetAlpha(0);
    connections += buyButton->Clicked.Subscribe([this] { OnBuyClicked.Raise(); });
    Hide();
}

void SculptingScreen::SetTimer(float timeLeft) {
    timerText->SetText(
        Dodi::GetTimeString(Base::TimeSpan::FromSeconds(std::ceil(timeLeft)), {.forceShowMinutes = true}));
    SetFade(false);
    timerGroup->Show();
    buyGroup->Hide();
}

void SculptingScreen::ShowOffer(int price) {
    buyText->SetText(std::to_string(price));
    timerGroup->Hide();
    buyGroup->Show();
    SetFade(true);
}

void SculptingScreen::SetFade(bool value) {
    if (!shade || shade->IsEnabled() == value) return;
    constexpr float dark = 0.45f, seconds = 0.3f;
    shade->SetEnabled(value);
    shade->SetAlpha(0);
    if (value) Engine::Animate(*shade, &Engine::Image::Alpha, &Engine::Image::SetAlpha, dark, seconds);
}

void SculptingScreen::Hide() {
    SetFade(false);
    timerGroup->Hide();
    buyGroup->Hide();
}

// --- the stages

void LikesTournamentMainScreen::Describe(Base::Fields& f) {
    FIELDS(f, stageRow, unlockInfo, unlockText, SculptingScreen, iconInfos, unlockTime);
}

void LikesTournamentMainScreen::SetStages(const std::vector<PotterStageInfo>& stages) {
    struct Icon {
        std::string id;
        std::shared_ptr<Engine::Sprite> icon;
    };
    std::vector<Icon> icons;
    std::map<std::string, int> closed;
    for (const auto& [stage, count] : stages) {
        icons.push_back({Base::NameOf(stage), iconInfos[stage]});
        if (count > 0) closed[icons.back().id] = count;
    }
    stageRow->CaptionOf = [closed](const std::string& id) -> ContentButton::Caption {
        const auto found = closed.find(id);
        if (found == closed.end()) return {};
        return {ContentButton::Terms::Locked, std::to_string(found->second)};
    };
    stageRow->SetContent(icons);
    stageClicks.Clear();
    stageClicks += stageRow->Clicked.Subscribe(
        [this](int index) { StageIconClicked.Raise(*Base::ValueOf<StateType>(stageRow->IdOf(index))); });
    unlockInfo->Hide();
}

void LikesTournamentMainScreen::ShowCurrentStage(StateType stage) const {
    const int place = stageRow->IndexOf(Base::NameOf(stage));
    stageRow->SetSelection(place);
    stageRow->Object().Get<HidingPart>()->SetShown(place >= 0); // not in the kiln, and not in the end
}

void LikesTournamentMainScreen::ShowUnlockInfo(int count) {
    unlockText->SetText(Base::Format(Engine::Translate("pottery_stage_locked"), count));
    unlockInfo->Show();
    Engine::CallAfter(unlockTime, *this, [this, number = ++unlockInfosShown] {
        if (number == unlockInfosShown) unlockInfo->Hide();
    });
}

} // namespace QuonMinigames::PotterPvP
