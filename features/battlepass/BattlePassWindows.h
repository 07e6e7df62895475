#pragma once

#include "engine/motion/Tween.h"
#include "engine/time/Routine.h"
#include "features/leaderboards/LeaderboardList.h"
#include "features/leaderboards/PlayerFace.h"
#include "ui/windows/MessageWindow.h"
#include "ui/windows/QuestionWindow.h"
#include "widgets/TweenConfig.h"

namespace Engine {
class Button;
class CanvasGroup;
} // namespace Engine

namespace Dodi {

class LiveText;
class PriceButton;
class PrizeView;
class ScreenTitleLocalize;

/// The rules that this window leads to are those of this pass.
void NameInRules(const Engine::SceneObject& window, const std::string& pass);

/// How the player looks with the golden pass.
class GoldenPlayer final : public Engine::Component {
public:
    void Show();
    void Describe(Base::Fields& f) override { FIELDS(f, face, playerName); }

private:
    Engine::Ref<PlayerFace> face;
    Engine::Ref<Engine::Text> playerName;
    PlayerNameText nameText;
};

/// Sells the golden pass in other windows.
class BattlePassActivatePremiumItem final : public Engine::Component {
public:
    Base::Signal<> OnActivateButtonPressed;

    /// Without moves it promises none.
    void SetData(const std::string& name, const std::string& description, int moves, std::function<std::string()> price,
                 std::function<std::string()> timeLeft);
    void Describe(Base::Fields& f) override;

protected:
    void Created() override;

private:
    Engine::Ref<Engine::Text> eventName, description, movesText;
    Engine::Ref<PriceButton> price;
    Engine::Ref<LiveText> timer;
    Engine::Ref<Engine::SceneObject> bonusMovesView;
    Base::Connection click;
};

/// A reward that only owners of the golden pass get. A touch says what is in a chest, or that it takes the pass.
class BattlePassLockedReward final : public Engine::Component {
public:
    void SetHint(std::string text) { hint = std::move(text); }
    void Describe(Base::Fields& f) override { FIELDS(f, prize, lock, touchButton); }

protected:
    void Created() override;

private:
    Engine::Ref<PrizeView> prize;
    Engine::Ref<Engine::SceneObject> lock;
    Engine::Ref<Engine::Button> touchButton;
    std::string hint;
    Base::Connection click;
};

/// The moves with which a level could go on. They leap when they come, and when they are touched.
class BattlePassBuyMovesLabel final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, clickHandler, punch); }

protected:
    void Created() override;
    void Enabled() override { Play(); }

private:
    void Play();

    Engine::Ref<Engine::Button> clickHandler;
    PunchConfig punch{{0.25f, 0.25f, 0}, 0.5f, 4};
    Base::Connection click;
};

/// Offers the golden pass: while it runs, when all its levels are won, and as a last chance.
class BattlePassBuyWindow final : public QuestionWindow {
public:
    struct Offer {
        std::string name, text, skin;
        std::function<std::string()> timeLeft, price; // the second one may come later
        std::function<bool()> hasPrices;              // the store knows them
        /// What would be his at once, level by level.
        std::vector<FeatureRewardPackConfig> packs;
        std::string rules;     // the window that explains it
        int moves = 0;         // with which he could play on
        bool hasPlayer = true; // who looks better with it
        /// Whether he wants it. The window has gone.
        std::function<void(bool isWanted)> answer;
    };
    /// Answers also when there is no such window.
    static void Open(FrameManager& layer, const char* name, ShowingQueueType way, Offer offer) {
        Ask(layer, name, way, std::move(offer), &BattlePassBuyWindow::Fill);
    }
    void Describe(Base::Fields& f) override;

protected:
    /// Without a network nobody knows prices. It stays until he can buy.
    bool CanAccept() override;

private:
    void Fill(const Offer& offer);

    Engine::Ref<Engine::Text> eventNameText, description, movesText;
    Engine::Ref<LiveText> timer;
    Engine::Ref<PriceButton> price;
    Engine::Ref<GoldenPlayer> player;
    Engine::Ref<Engine::SceneObject> movesLabel, contentTransform;
    Engine::Ref<PrizeView> packSample; // a template
    Engine::Ref<RewardListTooltip> tooltip;
    std::function<bool()> hasPrices;
};

/// How a purchase of the pass came out. Of anything else it says nothing.
class BattlePassMessageWindow final : public MessageWindow {
public:
    void SetWindowData(MessageType messageType) override;
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> rewardsContainer, cancelledContainer; // it is his, or not
    Engine::Ref<Engine::Text> cancelledInfoText;
};

/// The golden pass is his: what it brings comes one after the other, and is explained. A touch hurries it, and one more
/// leads on.
class BattlePassPremiumActivateWindow final : public BaseFrame {
public:
    /// Calls back when he has seen it, or at once when there is no such window. `fill` says what it brings.
    static void Open(UiManager& ui, const char* name, std::string text, std::string skin,
                     std::function<void(BattlePassPremiumActivateWindow&)> fill, std::function<void()> done);
    void SetLives(int lives);
    /// Of the merge board: room for more, and what comes at once.
    void SetPremiumMergeEnergy(int maxEnergy, int additionalEnergy);

    std::function<void()> OnCloseRequestedByBackButton() override {
        return [] {};
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override { presentation.Kill(); }

private:
    /// Something that he gets: it comes in the middle, is explained, and goes to its place.
    struct Gift {
        Engine::Ref<Engine::SceneObject> object, endPosition;
        Engine::Ref<Engine::Text> description;
        bool isQuiet = false;
        bool isExplainedOnWay = false; // until the next one comes; else it rests first, and leaves without a word
        void Describe(Base::Fields& f) { FIELDS(f, object, endPosition, description, isQuiet, isExplainedOnWay); }
    };
    void Play();
    void OnSkip() { presentation.CompleteAll(); }
    void OnContinue();
    Engine::Sequence Bring(const Gift& gift);
    void HideDescriptions() const;
    Engine::Tween Punch(Engine::SceneObject& object) const;

    Engine::Ref<ScreenTitleLocalize> wellDone;
    Engine::Ref<Engine::SceneObject> goldenTicket, startRewardPosition, tapToSkip, tapToClaim;
    Engine::Ref<Engine::Text> description, livesAmount, premiumMergeMaxEnergyText, premiumMergeEnergyText;
    Engine::Ref<GoldenPlayer> player;
    Engine::Ref<Engine::Button> acceptButton; // the whole window
    std::vector<Gift> gifts;
    std::string appearAudioKey, rewardAppearAudioKey;
    float rewardScaleTime = 0.2f, rewardStepDelayTime = 0.25f, rewardMoveTime = 0.25f, textScaleTime = 0.2f;
    Base::Curve rewardMoveEase = EaseCurve("InOutBack");
    float textFadeInTime = 0.1f, endPunchPower = 0.15f, endPunchDuration = 0.1f;
    Engine::Sequence presentation;
    Base::Connection click;
};

} // namespace Dodi
