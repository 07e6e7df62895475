/*
 * Fills a cup's invitation and a plate with the player's place. The Describe() methods bind the
 * parts that the other methods use, so binding has to come first. A press is passed on through
 * PlayPressed only if the UI channel could be locked.
 */
#include "features/cups/CupStartWindow.h"

#include "app/configs/FeatureRecords.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "features/common/EventWidget.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Tooltips.h"

namespace Dodi {

void CupStartWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("timer", timer)("playButton", playButton)("lockedText", lockedText);
    f("hint", hint)("prizeViews", prizeViews)("tooltip", tooltip);
}

void CupStartWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] {
        if (Ui().TryToLockChannel()) PlayPressed.Raise();
    });
}

void CupStartWindow::Show(std::function<std::string()> timeLeft, int unlockLevel,
                          std::span<const FeatureRewardPackConfig> prizes, const std::string& text) {
    const bool isLocked = unlockLevel > 0;
    timer->Show(std::move(timeLeft));
    timer->Object().SetActive(!isLocked);
    lockedText->Object().SetActive(isLocked);
    lockedText->SetText(Base::Format(Engine::App().languages.GetLocalizedText("eventsannouncer.level"), unlockLevel));
    if (!text.empty()) hint->SetText(text);
    // Views without a prize are hidden: with three views and two prizes, the third disappears.
    // Prizes beyond the last view are not shown.
    for (std::size_t i = 0; i < prizeViews.size(); ++i)
        i < prizes.size() ? prizeViews[i]->Show(prizes[i], tooltip.Get()) : prizeViews[i]->Hide();
}

void CupPlace::Describe(Base::Fields& f) { f("plate", plate)("text", text); }

void CupPlace::Show(int place) {
    const std::string shown = place > 0 ? "#" + std::to_string(place) : "";
    // Compares with the old text, so it has to run before SetText(). "#5" to "#3" pulses; a place
    // that first appears, stays or vanishes does not.
    if (!text->GetText().empty() && !shown.empty() && text->GetText() != shown)
        Engine::Pulse(plate.Get() ? *plate : Object());
    plate->SetActive(place > 0);
    text->SetText(shown);
}

} // namespace Dodi
