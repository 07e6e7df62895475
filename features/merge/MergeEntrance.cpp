/*
 * Drives whichever of two buttons leads to the merge board: the large one found on the home
 * screen, or else the small event button. Show() looks for the large button anew at each update
 * and stores the result. The tooltip, the tutorial and the flying energy go by that stored choice,
 * so Show() has to run before them. SetEnergy() leaves an amount that ReceiveEnergy() later takes
 * out.
 */
#include "features/merge/MergeEntrance.h"

#include "app/economy/MultiplierManager.h"
#include "engine/drawing/Sprite.h"
#include "engine/text/Languages.h"
#include "engine/ui/Image.h"
#include "features/merge/MergeStartWindow.h"
#include "meta/MainManager.h"
#include "meta/home/Home.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/LiveText.h"
#include "ui/widgets/Tooltips.h"
#include "widgets/Effects.h"

namespace Dodi {

using enum EventButton::Look;

void MergeEntrance::Show(EventButton::Look look, Base::DateTime end, std::function<std::string()> timeLeft,
                         int unclaimed) {
    // If the large button takes the update, the small one is told to hide, so that the two are not
    // shown together.
    if (ShowLarge(look, end, unclaimed)) look = Hidden;
    if (look == Hidden || look == Locked) return void(button.Show(look));
    if (!button.Show(look, std::move(timeLeft), unclaimed)) return;
    const Base::Color green(0.72f, 1, 0.5f);
    // White is set too, because the button may still be green from an earlier Claim.
    button->State().Object().Get<Engine::Image>()->SetColor(look == Claim ? green : Base::Color::White);
}

/// Updates the large button. Returns false if the home screen has none.
bool MergeEntrance::ShowLarge(EventButton::Look look, Base::DateTime end, int unclaimed) {
    const MetaScreen* screen = HomeScreen(game);
    // The search includes inactive objects because this method itself deactivates the button when
    // the look is Hidden. Otherwise the next update would miss it and fall back to the small one.
    largeButton = screen ? screen->Object().GetBelow<MetaScreenMergeButton>(Engine::Inactive::Too) : nullptr;
    if (!largeButton) return false;
    largeButton->Object().SetActive(look != Hidden);
    if (const auto* neighbours = screen->Object().GetBelow<MetaScreenMergeSkinComponent>())
        neighbours->RefreshState(look != Hidden);
    if (look == Hidden) return true;
    largeButton->Initialize(game.now);
    clicks = largeButton->Clicked.Subscribe([this](auto&) { onPressed(); });
    largeButton->LockWidget(look == Locked, firstLevel);
    if (look == Locked) return true;
    if (look == Completed)
        largeButton->SetCompletedState();
    else
        largeButton->SetState(true, end - game.now(), end);
    largeButton->SetRewardsNotify(unclaimed);
    largeButton->SetGreenBackActive(unclaimed > 0);
    return true;
}

void MergeEntrance::SetEmblem(const std::string& sprite) const {
    if (const EventWidget* widget = button.Get()) widget->SetIcon(Engine::App().content.Load<Engine::Sprite>(sprite));
}

const Engine::SceneObject* MergeEntrance::Object() const {
    return largeButton ? &largeButton->Object() : button ? &button->Object() : nullptr;
}

void MergeEntrance::ShowEnergyFull() {
    if (largeButton) return largeButton->ShowEnergyFullTooltip();
    if (!button) return;
    PlayEffect("ui/Sparks", button->Object());
    TextTooltip::ShowFor(TextTooltip::UntilTouched, button->Object(), Engine::Translate("merge.widget.fullenergy"),
                         TooltipAlign::Right);
}

void MergeEntrance::PointAtButton(const std::string& text, std::function<void(bool)> done) {
    const auto present = [this, text, done](MergeButtonTutorial* tutorial) {
        // The button is looked up only when the tutorial arrives, as it may be gone by then. A
        // tutorial with nothing to point at is hidden again before `done` gets false.
        if (!tutorial || !Object()) {
            if (tutorial) game.ui.Tutorials->Hide();
            return done(false);
        }
        tutorial->Show(*Object(), text, [this, done] {
            game.ui.Tutorials->Hide();
            done(true);
        });
    };
    game.ui.Tutorials->Show<MergeButtonTutorial>("MergeButtonTutorial", present);
}

void MergeEntrance::ReceiveEnergy(std::shared_ptr<Engine::Sprite> sprite, int unclaimed, Engine::Completion<> done) {
    // Taking the amount also resets it, so HasEnergy() turns false and the same win is not shown
    // twice. HasEnergy() must be true before the call: without a large button, the small one has
    // to exist.
    const int amount = std::exchange(wonEnergy, 0);
    if (largeButton) return void(largeButton->PlayScoreChanges(done, unclaimed));
    button->Receive(std::move(sprite), amount, game.multiplier.MultiplierFactor() > 1).OnEnd(done);
}

} // namespace Dodi
