#include "features/piggybank/MoneyBoxMainWindow.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "features/piggybank/MoneyBox.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Widgets.h"

namespace Dodi {

using Base::Vector3;
using Engine::App;

void MoneyBoxMainWindow::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("playButton", playButton)("buyButton", buyButton)("infoButton", infoButton);
    f("buyButtonDisabled", buyButtonDisabled)("infoText", infoText)("currentText", currentText)("bar", bar);
    f("mediumText", mediumText)("maxText", maxText)("priceText", priceText)("piggy", piggy);
    f("mediumCheck", mediumCheck)("maxCheck", maxCheck);
}

void MoneyBoxMainWindow::OnInitialize() {
    clicks += playButton->Clicked.Subscribe([this] { OnPlayPressed.Raise(); });
    clicks += buyButton->Clicked.Subscribe([this] { OnBuyPressed.Raise(); });
    clicks += infoButton->Clicked.Subscribe([this] { OnInfoPressed.Raise(); });
    clicks += buyButtonDisabled->Clicked.Subscribe([this] {
        infoText->SetText(hint);
        Engine::Pulse(infoText->Object());
    });
}

void MoneyBoxMainWindow::Show(const MoneyBoxConfig& config, int coins, int newCoins, const std::string& price,
                              bool isLocked) {
    const auto text = [](const char* term) { return App().languages.GetLocalizedText(term); };
    const bool canBeBought = coins >= config.MediumValue, isFull = coins >= config.MaxValue;
    hint = Base::Format(text("money_box.hint_2"), config.MediumValue);
    mediumText->SetText(std::to_string(config.MediumValue));
    maxText->SetText(std::to_string(config.MaxValue));
    priceText->SetText(price.empty() ? "..." : price);
    currentText->SetText(std::to_string(coins));
    if (isLocked)
        infoText->SetText(Base::Format(text("eventsannouncer.level"), config.StartEventTriggerData.Match3LevelIndex));
    else if (canBeBought)
        infoText->SetText(text(isFull ? "money_box.full_completed" : "money_box.completed"));
    else
        infoText->SetText(Base::Format(text("money_box.description"), config.MediumValue, config.MaxValue));
    playButton->Object().SetActive(isLocked || coins == 0);
    buyButton->Object().SetActive(canBeBought);
    buyButtonDisabled->Object().SetActive(!isLocked && coins > 0 && !canBeBought);

    mediumCheck->SetActive(canBeBought);
    maxCheck->SetActive(isFull);
    bar->SetValue(config.ShareOf(coins - newCoins));
    if (newCoins == 0) return;
    constexpr float delay = 0.5f, duration = 1;
    Ui().SoundManager().Play("ui_meta_piggybank_widget_coinsfall");
    Engine::Animate(*bar, &PaddingProgressBar::Value, &PaddingProgressBar::SetValue, config.ShareOf(coins), duration)
        .SetEase(Engine::Ease::OutQuad)
        .SetDelay(delay);
    Engine::PunchScale(*piggy, Vector3::One * 0.12f, duration, 6).SetDelay(delay);
    const std::pair<int, const Engine::Ref<Engine::SceneObject>&> marks[] = {{config.MediumValue, mediumCheck},
                                                                             {config.MaxValue, maxCheck}};
    for (const auto& [value, check] : marks) {
        if (coins < value || coins - newCoins >= value) continue; // not reached just now
        check->SetLocalScale(Vector3::Zero);
        Engine::ScaleTo(*check, Vector3::One, 0.3f)
            .SetEase(Engine::Ease::OutBack)
            .SetDelay(delay + duration)
            .OnStart([this] { Ui().SoundManager().Play("ui_meta_piggybank_widget_greenmark"); })
            .TieTo(Object());
    }
}

} // namespace Dodi
