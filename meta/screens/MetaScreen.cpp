#include "meta/screens/MetaScreen.h"

#include "base/Random.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/input/Input.h"
#include "engine/motion/Moves.h"
#include "engine/text/Languages.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UiMoves.h"
#include "match3/rules/objectives/LevelType.h"
#include "match3/screen/windows/DifficultySkin.h"
#include "match3/screen/windows/PanelMotion.h"
#include "meta/screens/LevelLabels.h"
#include "ui/frames/UiManager.h"
#include "ui/widgets/Effects.h"
#include "ui/widgets/Widgets.h"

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
    f("counters", counters)("leftWidgets", leftWidgets)("rightWidgets", rightWidgets)("topControl", topControl);
    f("extraMoves", extraMoves)("labelIcons", labelIcons)("x2Label", x2Label)("x2TimerText", x2TimerText);
    f("tasksProgress", tasksProgress)("tasksProgressText", tasksProgressText)("lockChain", lockChain);
    f("wonCoins", wonCoins)("gemsButton", gemsButton)("endContentButton", endContentButton)("robbery", robbery);
    f("message", message);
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
    clicks += gemsButton->Clicked.Subscribe(once(OnGemsPressed));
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
    Puzzle::Match3::Pulse(*lockChain);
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
    lives->SetText(isEndless ? "∞" : std::to_string(amount));
    livesTime->SetText(description);
}

Base::Vector3 MetaScreen::MiddleWayTo(const SceneObject& counter) const {
    return Base::Mix(Object().Position(), counter.Position(), 0.25f);
}

Engine::Tween MetaScreen::Fly(SceneObject& original, int count, Base::Vector3 start,
                              std::function<void(int)> onLanded) {
    constexpr float interval = 0.12f, rise = 0.35f, flight = 0.45f; // seconds
    Engine::Sequence all = App().tweens.NewSequence();
    for (int i = 0; i < count; ++i) {
        SceneObject& flyer = Engine::Copy(original, &Object());
        const Base::Vector3 target = original.Position();
        flyer.SetPosition(start);
        flyer.SetLocalScale(Base::Vector3::Zero);
        const float begin = interval * static_cast<float>(i);
        all.Insert(begin, Engine::ScaleTo(flyer, Base::Vector3::One * 1.6f, rise).SetEase(Engine::Ease::OutBack));
        if (count > 1) { // they burst apart
            const Base::Vector2 aside = App().random.PointInCircle() * 240.0f;
            all.Insert(begin, Engine::MoveLocalBy(flyer, {aside.x, aside.y, 0}, rise).SetEase(Engine::Ease::OutCirc));
        }
        all.Insert(begin + rise, Engine::MoveTo(flyer, target, flight).SetEase(Engine::Ease::InQuad));
        all.Insert(begin + rise, Engine::ScaleTo(flyer, Base::Vector3::One, flight));
        all.Insert(begin + rise + flight, [&flyer, &original, i, onLanded] {
            flyer.Destroy();
            ShowArrival(original);
            onLanded(i + 1);
        });
    }
    return all.TieTo(Object());
}

/// Large, over the coins that fly.
void MetaScreen::ShowAmount(int coins) {
    SceneObject& label = wonCoins->Object();
    label.SetActive(true);
    label.SetPosition(MiddleWayTo(*coinsIcon));
    label.SetLocalScale(Base::Vector3::Zero);
    wonCoins->SetText(Base::Format("+{0}", coins));
    wonCoins->SetAlpha(1);
    Engine::Sequence rising = Engine::NewSequence();
    rising.Append(Engine::ScaleTo(label, Base::Vector3::One, 0.45f).SetEase(Engine::Ease::OutBack));
    rising.Insert(0, Engine::MoveLocalBy(label, {0, 120, 0}, 1.6f).SetEase(Engine::Ease::InOutSine));
    rising.Insert(1, Engine::FadeTo(*wonCoins, 0, 0.6f));
    rising.Append([&label] { label.SetActive(false); });
    rising.TieTo(label);
}

Engine::Routine MetaScreen::PlayReward(int coinsWon, int starsWon, int allCoins, int allStars) {
    constexpr int mostCoins = 8; // that are seen
    const int flying = std::min(coinsWon, mostCoins);
    SetCoinsData(allCoins - coinsWon);
    SetGemsData(allStars - starsWon);
    if (coinsWon > 0) ShowAmount(coinsWon);
    Engine::Tween coinsFlight = Fly(*coinsIcon, flying, MiddleWayTo(*coinsIcon), [=, this](int landed) {
        SetCoinsData(allCoins - coinsWon + coinsWon * landed / flying);
    });
    Engine::Tween starsFlight = Fly(*gemsIcon, starsWon, MiddleWayTo(*gemsIcon),
                                    [=, this](int landed) { SetGemsData(allStars - starsWon + landed); });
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
    Fly(*coinsIcon, 1, Object().LocalToWorld({place->x, place->y, 0}),
        [this, allCoins](int) { SetCoinsData(allCoins); });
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

void MetaScreen::SetCoinsData(int amount) { ShowCount(*coins, *coinsIcon, amount); }
void MetaScreen::SetGemsData(int amount) { ShowCount(*gems, *gemsIcon, amount); }

void MetaScreen::ShowCount(Engine::Text& counter, SceneObject& icon, int amount) {
    const std::string text = std::to_string(amount);
    if (counter.GetText() == text) return;
    if (!counter.GetText().empty()) Puzzle::Match3::Pulse(icon);
    counter.SetText(text);
}

} // namespace Dodi
