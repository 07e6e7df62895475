#include "meta/screens/MetaScreen.h"

#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiMoves.h"
#include "match3/rules/objectives/LevelType.h"
#include "match3/screen/windows/DifficultySkin.h"
#include "meta/screens/LevelLabels.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Widgets.h"
#include "widgets/Counter.h"

#include <algorithm>

namespace Dodi {

using enum MetaScreenState;
using Engine::App;
using Engine::SceneObject;

void MetaScreen::Describe(Base::Fields& f) {
    BaseFrame::Describe(f);
    f("lives", lives)("coins", coins)("gems", gems)("levelText", levelText);
    f("tasksCount", tasksCount)("levelButton", levelButton)("tasksButton", tasksButton)("newButton", newButton);
    f("tasksBadge", tasksBadge)("comingSoon", comingSoon);
    f("counters", counters)("leftWidgets", leftWidgets)("rightWidgets", rightWidgets)("topControl", topControl);
    f("extraMoves", extraMoves)("labelIcons", labelIcons)("x2Label", x2Label)("x2TimerText", x2TimerText);
    f("tasksProgress", tasksProgress)("tasksProgressText", tasksProgressText)("lockChain", lockChain);
    f("endContentButton", endContentButton)("robbery", robbery)("message", message);
}

void MetaScreen::OnInitialize() {
    const auto once = [this](const Base::Signal<>& pressed) {
        return [this, &pressed] {
            if (Ui().TryToLockChannel()) pressed.Raise();
        };
    };
    clicks += levelButton->Clicked.Subscribe(once(OnLevelPressed));
    clicks += tasksButton->Clicked.Subscribe(once(OnTasksPressed));
    clicks += lives->Button()->Clicked.Subscribe(once(OnLivesPressed));
    clicks += coins->Button()->Clicked.Subscribe(once(OnCoinsPressed));
    clicks += gems->Button()->Clicked.Subscribe(once(OnGemsPressed));
    clicks += endContentButton->Clicked.Subscribe(once(OnEndContentPressed));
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
    const bool isContest = endContentState != EndContentMetaScreenState::Inactive &&
                           endContentState != EndContentMetaScreenState::InProgress;
    levelButton->Object().SetActive(!isBusy && !isContest);
    endContentButton->Object().SetActive(!isBusy && isContest);
    robbery->SetActive(state == Robbery);
    tasksButton->Object().SetActive(state == InProgress || state == Robbery);
    newButton->Object().SetActive(state == Complete);
    comingSoon->SetActive(state == CompleteComingSoon);
}

void MetaScreen::SetEndContentState(EndContentMetaScreenState newState) {
    endContentState = newState;
    SetState(state);
}

void MetaScreen::SetLocked(bool isLocked) {
    if (lockChain->IsActive() == isLocked) return;
    if (isLocked) {
        lockChain->SetActive(true);
        return lockChain->SetLocalScale(Base::Vector3::One);
    }
    Ui().SoundManager().Play("chain_unlcok");
    Engine::Sequence breaking = Engine::NewSequence();
    breaking.Append(Engine::PunchRotation(*lockChain, {0, 0, 12}, 0.6f, 12));
    breaking.Append(Engine::ScaleTo(*lockChain, Base::Vector3::Zero, 0.4f).SetEase(Engine::Ease::InBack));
    breaking.Append([this] { lockChain->SetActive(false); });
    breaking.TieTo(*lockChain);
}

void MetaScreen::PlayChainTap() const {
    Ui().SoundManager().Play("chain_tap_locked");
    Engine::Pulse(*lockChain);
}

void MetaScreen::SetLevelData(int level, Puzzle::Match3::DifficultyType difficulty, bool isRound) {
    Puzzle::Match3::DifficultySkin::Apply(levelButton->Object(), difficulty);
    levelText->SetText(Base::Format(App().languages.GetLocalizedText(isRound ? "endcontent.round" : "Level"), level));
}

void MetaScreen::SetExtraMoves(int moves) {
    extraMoves->SetText(Base::Format("+{0}", moves));
    extraMoves->Object().Parent()->SetActive(moves > 0);
}

void MetaScreen::SetLevelLabel(Match3LevelLabelsType label) {
    ShowLevelLabel(label, *x2Label, *extraMoves->Object().Parent(), *labelIcons);
}

void MetaScreen::SetLevelX2Data(bool isDouble, const std::string& timeLeft) {
    x2Label->SetActive(isDouble);
    x2TimerText->SetText(timeLeft);
}

void MetaScreen::SetTasksData(int completed, int overall, int readyCount) {
    const float share = overall > 0 ? static_cast<float>(completed) / static_cast<float>(overall) : 0;
    App().tweens.KillAll(tasksProgress->Object());
    Engine::Animate([this] { return tasksProgress->Value(); }, [this](float now) { tasksProgress->SetValue(now); },
                    share, 0.6f)
        .SetTag(tasksProgress->Object())
        .TieTo(tasksProgress->Object());
    tasksProgressText->SetText(Base::Format("{0}/{1}", completed, overall));
    tasksBadge->SetActive(readyCount > 0);
    tasksCount->SetText(std::to_string(readyCount));
}

void MetaScreen::SetLivesData(int amount, bool isEndless, const std::string& description) {
    lives->SetData(isEndless ? "∞" : Base::ToStringSeparateThousands(amount), description);
}

Engine::Routine MetaScreen::PlayReward(int coinsWon, int starsWon, int allCoins, int allStars) {
    SetCoinsData(allCoins - coinsWon);
    SetGemsData(allStars - starsWon);
    const auto receive = [this](MetaScreenStatisticsContainer& counter, const char* look, int amount) {
        const Base::Vector3 from = Base::Mix(Object().Position(), counter.Icon().Position(), 0.25f);
        return counter.Receive(Object(), look, from, amount);
    };
    Engine::Tween coinsFlight = receive(*coins, "flights/WonCoins", coinsWon);
    Engine::Tween starsFlight = receive(*gems, "flights/WonStars", starsWon);
    co_await Engine::Until([&] {
        for (Engine::Tween* flight : {&coinsFlight, &starsFlight})
            if (!App().input.Touches().empty()) flight->CompleteAll();
        return !coinsFlight.Exists() && !starsFlight.Exists();
    });
}

void MetaScreen::PlayCoin(Base::Vector2 from, int allCoins) {
    const auto place =
        Object().Get<Engine::RectTransform>()->ScreenToLocal(from, Ui().Object().Get<Engine::Canvas>()->GetCamera());
    if (!place) return SetCoinsData(allCoins);
    coins->Receive(Object(), "flights/FoundCoin", Object().LocalToWorld({place->x, place->y, 0}),
                   allCoins - coins->Count());
}

void MetaScreen::ShowMessage(const std::string& term) {
    constexpr float appearance = 0.25f, pause = 2; // seconds
    message->SetText(App().languages.GetLocalizedText(term));
    message->Object().SetActive(true);
    message->SetAlpha(0);
    Engine::Sequence fading = Engine::NewSequence();
    fading.Append(Engine::FadeTo(*message, 1, appearance)).AppendPause(pause);
    fading.Append(Engine::FadeTo(*message, 0, appearance)).Append([this] { message->Object().SetActive(false); });
    fading.TieTo(message->Object());
}

void MetaScreen::SetCoinsData(int amount) { coins->ShowCount(amount); }
void MetaScreen::SetGemsData(int amount) { gems->ShowCount(amount); }

} // namespace Dodi
