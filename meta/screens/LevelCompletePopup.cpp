#include "meta/screens/LevelCompletePopup.h"

#include "engine/app/Application.h"
#include "engine/content/Content.h"
#include "engine/input/Input.h"
#include "ui/frames/UiManager.h"
#include "widgets/Flights.h"

namespace Dodi {

void LevelCompletePopup::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    FIELDS(f, spawnPivot);
}

Engine::Tween LevelCompletePopup::FlyTo(const Gain& gain, const std::string& look, const std::string& picture,
                                        float delay) {
    return Fly(Object(), {.look = look,
                          .what = Engine::App().content.Load<Engine::Sprite>(picture),
                          .from = spawnPivot->Position(),
                          .to = gain.target,
                          .amount = gain.amount,
                          .delay = delay,
                          .landed = [gain, left = gain.amount](int portion) mutable {
                              if (gain.reached) gain.reached(portion);
                              if ((left -= portion) == 0 && gain.complete) gain.complete();
                          }});
}

void LevelCompletePopup::PlayTransaction(const Gain& coins, const Gain& stars, std::function<void()> onComplete,
                                         float delay) {
    constexpr float coinsDelay = 0.24f;
    transaction.Kill();
    transaction = Engine::NewSequence();
    transaction.AppendPause(delay);
    if (stars.amount > 0) transaction.Insert(0, FlyTo(stars, "flights/WonStars", "ui/Star", delay));
    if (coins.amount > 0) transaction.Insert(0, FlyTo(coins, "flights/WonCoins", "ui/Coin", delay + coinsDelay));
    transaction.OnComplete([this, onComplete = std::move(onComplete)] {
        if (IsActive()) Ui().HideActiveFrame(*this);
        if (onComplete) onComplete();
    });
    transaction.TieTo(Object());
}

void LevelCompletePopup::Update() {
    if (AllowSkip && Engine::App().input.WentDown()) Skip();
}

} // namespace Dodi
