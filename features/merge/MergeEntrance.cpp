#include "features/merge/MergeEntrance.h"

#include "app/economy/MultiplierManager.h"
#include "engine/app/Application.h"
#include "engine/scene/Scenes.h"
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
    if (ShowLarge(look, end, unclaimed)) look = Hidden;
    if (look == Hidden || look == Locked) return void(button.Show(look));
    if (!button.Show(look, std::move(timeLeft), unclaimed)) return;
    const Base::Color green(0.72f, 1, 0.5f);
    button->State().Object().Get<Engine::Image>()->SetColor(look == Claim ? green : Base::Color::White);
}

/// Updates the large button. Returns false if the home screen has none.
bool MergeEntrance::ShowLarge(EventButton::Look look, Base::DateTime end, int unclaimed) {
    const MetaScreen* screen = HomeScreen(game);
    large = screen ? screen->Object().GetBelow<MetaScreenMergeButton>(Engine::Inactive::Too) : nullptr;
    if (!large) return false;
    large->Object().SetActive(look != Hidden);
    if (const auto* neighbours = screen->Object().GetBelow<MetaScreenMergeSkinComponent>())
        neighbours->RefreshState(look != Hidden);
    if (look == Hidden) return true;
    large->Initialize(game.now);
    clicks = large->Clicked.Subscribe([this](auto&) { pressed(); });
    large->LockWidget(look == Locked, firstLevel);
    if (look == Locked) return true;
    look == Completed ? large->SetCompletedState() : large->SetState(true, end - game.now(), end);
    large->SetRewardsNotify(unclaimed);
    large->SetGreenBackActive(unclaimed > 0);
    return true;
}

const Engine::SceneObject* MergeEntrance::Object() const {
    return large ? &large->Object() : button ? &button->Object() : nullptr;
}

void MergeEntrance::TellThatEnergyIsFull() {
    if (large) return large->ShowEnergyFullTooltip();
    if (!button) return;
    Engine::App().scenes.routines.Start(button.Get(), [this]() -> Engine::Routine {
        co_await Engine::Seconds(2); // the player must have arrived at home first
        PlayEffect("ui/Sparks", button->Object());
        TextTooltip::ShowFor(TextTooltip::UntilTouched, button->Object(), Engine::Translate("merge.widget.fullenergy"),
                             TooltipAlign::Right);
    });
}

void MergeEntrance::PointAtIt(std::function<void(bool)> answer) {
    game.ui.Tutorials->Show<MergeButtonTutorial>("MergeButtonTutorial", [this, answer](MergeButtonTutorial* tutorial) {
        if (!tutorial || !Object()) {
            if (tutorial) game.ui.Tutorials->Hide();
            return answer(false);
        }
        tutorial->Show(*Object(), [this, answer] {
            game.ui.Tutorials->Hide();
            answer(true);
        });
    });
}

void MergeEntrance::ReceiveEnergy(std::shared_ptr<Engine::Sprite> what, int unclaimed, Engine::Completion<> done) {
    const int amount = std::exchange(gained, 0);
    if (large) return void(large->PlayScoreChanges(done, unclaimed));
    button->Receive(std::move(what), amount, game.multiplier.MultiplierFactor() > 1).OnEnd(done);
}

} // namespace Dodi
