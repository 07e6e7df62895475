#include "meta/screens/RoomCompleteScreen.h"

#include "engine/app/Application.h"
#include "engine/sound/Haptics.h"
#include "engine/ui/UiMoves.h"
#include "ui/frames/UiManager.h"
#include "widgets/Effects.h"
#include "widgets/ScreenTitle.h"

namespace Dodi {

void RoomCompleteScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, words, wellDoneText, particlesDuration);
}

void RoomCompleteScreen::Show(UiManager& ui, const std::string& frameType, const std::string& term) {
    ui.Popups->Show(frameType, [term](BaseFrame* frame) {
        if (auto* words = dynamic_cast<RoomCompleteScreen*>(frame)) words->Play(term);
    });
}

void RoomCompleteScreen::Play(const std::string& term) {
    if (!term.empty()) wellDoneText->Localize(term);
    wellDoneText->PrepareAppearAnimation();
    wellDoneText->PlayAppearAnimation();
    PlayEffect("ui/Confetti", Object());
    Engine::App().haptics.Play(Engine::Haptic::Success);
    StopRoutines();
    StartRoutine(RiseAndLeave());
}

Engine::Routine RoomCompleteScreen::RiseAndLeave() {
    words->SetAnchoredPosition(originalPosition);
    co_await Engine::Seconds(particlesDuration);
    co_await Engine::MoveAnchoredTo(*words, Engine::Axis::Vertical, originalPosition.y + 1000, 0.6f)
        .SetEase(Engine::Ease::InBack);
    Ui().HideActiveFrame(*this);
}

} // namespace Dodi
