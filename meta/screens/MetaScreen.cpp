#include "meta/screens/MetaScreen.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "match3/screen/windows/PanelMotion.h"
#include "ui/frames/UiManager.h"

#include <algorithm>

namespace Dodi {

using enum MetaScreenState;
using Engine::App;
using Engine::SceneObject;

void MetaScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("lives", lives)("livesTime", livesTime)("coins", coins)("gems", gems)("levelText", levelText);
    f("tasksCount", tasksCount)("levelButton", levelButton)("tasksButton", tasksButton)("newButton", newButton);
    f("livesButton", livesButton)("coinsButton", coinsButton);
    f("coinsIcon", coinsIcon)("gemsIcon", gemsIcon)("tasksBadge", tasksBadge)("comingSoon", comingSoon);
    f("counters", counters)("leftWidgets", leftWidgets)("rightWidgets", rightWidgets)("topControl", topControl)(
        "extraMoves", extraMoves);
}

void MetaScreen::OnInitialize() {
    const auto once = [this](const Base::Signal<>& pressed) {
        return [this, &pressed] {
            if (Ui().TryToLockChannel()) pressed.Raise();
        };
    };
    clicks += levelButton->Clicked.Subscribe(once(OnLevelPressed));
    clicks += tasksButton->Clicked.Subscribe(once(OnTasksPressed));
    clicks += livesButton->Clicked.Subscribe(once(OnLivesPressed));
    clicks += coinsButton->Clicked.Subscribe(once(OnCoinsPressed));
    clicks += newButton->Clicked.Subscribe(once(OnNewPressed));
    SetState(state);
}

void MetaScreen::SetState(MetaScreenState newState) {
    state = newState;
    const bool isBusy = state == Finalization || state == Minigame;
    counters->SetActive(!isBusy);
    leftWidgets->SetActive(!isBusy);
    rightWidgets->SetActive(!isBusy);
    topControl->SetActive(!isBusy);
    levelButton->Object().SetActive(!isBusy);
    tasksButton->Object().SetActive(state == InProgress || state == Robbery);
    newButton->Object().SetActive(state == Complete);
    comingSoon->SetActive(state == CompleteComingSoon);
}

void MetaScreen::SetLevelData(int level, const char* term) {
    levelText->SetText(Base::Format(App().languages.GetLocalizedText(term), level));
}

void MetaScreen::SetExtraMoves(int moves) {
    extraMoves->SetText(Base::Format("+{0}", moves));
    extraMoves->Object().Parent()->SetActive(moves > 0);
}

void MetaScreen::SetTasksData(int readyCount) {
    tasksBadge->SetActive(readyCount > 0);
    tasksCount->SetText(std::to_string(readyCount));
}

void MetaScreen::SetLivesData(int amount, const std::string& description) {
    lives->SetText(std::to_string(amount));
    livesTime->SetText(description);
}

Engine::Tween MetaScreen::Fly(SceneObject& original, int count, std::function<void(int)> onLanded) {
    constexpr float interval = 0.12f, rise = 0.35f, flight = 0.45f; // seconds
    Engine::Sequence all = App().tweens.NewSequence();
    for (int i = 0; i < count; ++i) {
        SceneObject& flyer = Engine::Copy(original, &Object());
        const Base::Vector3 target = original.Position(), middle = Object().Position();
        const Base::Vector3 start = middle + (target - middle) * 0.25f;
        flyer.SetPosition(start);
        flyer.SetLocalScale(Base::Vector3::Zero);
        const float begin = interval * static_cast<float>(i);
        all.Insert(begin, Engine::ScaleTo(flyer, Base::Vector3::One * 1.6f, rise).SetEase(Engine::Ease::OutBack));
        all.Insert(begin + rise, Engine::MoveTo(flyer, target, flight).SetEase(Engine::Ease::InQuad));
        all.Insert(begin + rise, Engine::ScaleTo(flyer, Base::Vector3::One, flight));
        all.Insert(begin + rise + flight, [this, &flyer, &original, i, onLanded] {
            flyer.Destroy();
            Puzzle::Match3::Pulse(original);
            Ui().SoundManager().Play("HudStarEarn");
            onLanded(i + 1);
        });
    }
    return all.TieTo(Object());
}

Engine::Routine MetaScreen::PlayReward(int wonCoins, int wonStars, int allCoins, int allStars) {
    constexpr int mostCoins = 8; // that are seen
    const int flying = std::min(wonCoins, mostCoins);
    SetCoinsData(allCoins - wonCoins);
    SetGemsData(allStars - wonStars);
    const Engine::Tween coinsFlight = Fly(
        *coinsIcon, flying, [=, this](int landed) { SetCoinsData(allCoins - wonCoins + wonCoins * landed / flying); });
    const Engine::Tween starsFlight =
        Fly(*gemsIcon, wonStars, [=, this](int landed) { SetGemsData(allStars - wonStars + landed); });
    co_await coinsFlight;
    co_await starsFlight;
}

void MetaScreen::SetCoinsData(int amount) { coins->SetText(std::to_string(amount)); }
void MetaScreen::SetGemsData(int amount) { gems->SetText(std::to_string(amount)); }

} // namespace Dodi
