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

/// Sets the name of the pass in the rules that can be opened from `window`.
void SetNameInRules(const Engine::SceneObject& window, const std::string& pass);

/// The player's face and name as they look with the golden pass.
class GoldenPlayer final : public Engine::Component {
public:
    void Show();
    void Describe(Base::Fields& f) override { FIELDS(f, face, playerName); }

private:
    Engine::Ref<PlayerFace> face;
    Engine::Ref<Engine::Text> playerName;
    PlayerNameText nameText;
};

/// Offer of the golden pass within another window.
class BattlePassActivatePremiumItem final : public Engine::Component {
public:
    Base::Signal<> OnActivateButtonPressed;

    /// `moves`: extra moves for the current level; 0 = none.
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

/// Lock on a reward that only owners of the golden pass get. A touch shakes it, and explains the reward.
class BattlePassLockedReward final : public Engine::Component {
public:
    void Describe(Base::Fields& f) override { FIELDS(f, prize, lock, touchButton); }

protected:
    void Created() override;

private:
    Engine::Ref<PrizeView> prize;
    Engine::Ref<Engine::SceneObject> lock;
    Engine::Ref<Engine::Button> touchButton;
    Base::Connection click;
};

/// Label with extra moves for the current level. Bounces when it appears and when it is touched.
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

/// Window that offers the golden pass: while the pass runs, when all its levels are complete, and a last time when it
/// is over.
class BattlePassBuyWindow final : public QuestionWindow {
public:
    struct Offer {
        std::string name, text, skin;
        std::function<std::string()> timeLeft, price; // the price may be empty at first
        std::function<bool()> hasPrices;              // whether the store knows its prices
        std::function<bool()> isForSale;              // the window closes when this turns false
        /// Rewards that the player would get at once: the pack that comes with the golden pass, or, if no more levels
        /// can be won, the golden rewards of all completed levels.
        std::vector<FeatureRewardPackConfig> packs;
        std::string rules;     // name of the window that explains the pass
        int moves = 0;         // extra moves for the current level
        bool hasPlayer = true; // shows how the player would look
        /// Called when the window has closed, with whether the player wants the pass.
        std::function<void(bool isWanted)> answer;
    };
    /// Also calls `answer` if the window does not exist.
    static void Open(FrameManager& layer, const char* name, ShowingQueueType queueType, Offer offer) {
        Ask(layer, name, queueType, std::move(offer), &BattlePassBuyWindow::Fill);
    }
    void Describe(Base::Fields& f) override;

protected:
    /// Without prices, shows a message and keeps the window open.
    bool CanAccept() override;
    void Update() override;

private:
    void Fill(const Offer& offer);

    Engine::Ref<Engine::Text> eventNameText, description, movesText;
    Engine::Ref<LiveText> timer;
    Engine::Ref<PriceButton> price;
    Engine::Ref<GoldenPlayer> player;
    Engine::Ref<Engine::SceneObject> movesLabel, contentTransform;
    Engine::Ref<Engine::SceneObject> fewPacks; // shows up to six packs in place of contentTransform; may be missing
    Engine::Ref<PrizeView> packSample;         // a template
    Engine::Ref<RewardListTooltip> tooltip;
    std::function<bool()> hasPrices, isForSale;
};

/// Says how a purchase of the pass has ended. Ignores messages about anything else.
class BattlePassMessageWindow final : public MessageWindow {
public:
    void SetWindowData(MessageType messageType) override;
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<Engine::SceneObject> rewardsContainer, cancelledContainer; // after a success; after a failure
    Engine::Ref<Engine::Text> cancelledInfoText;
};

/// Presents what the golden pass brings, after its purchase: one gift after the other. The first touch skips the
/// animation, the next one closes the window.
class BattlePassPremiumActivateWindow final : public BaseFrame {
public:
    /// `fill` sets what the pass brings. `done` is called when the window has closed, or at once if it does not exist.
    static void Open(UiManager& ui, const char* name, std::string text, std::string skin,
                     std::function<void(BattlePassPremiumActivateWindow&)> fill, std::function<void()> done);
    /// `lives` is the new limit. Without it, the pass has ended, and its advantages in the profile are not shown.
    void SetLives(std::optional<int> lives);
    /// For merge events: addition to the limit of energy, and energy that is paid at once.
    void SetPremiumMergeEnergy(int maxEnergy, int additionalEnergy);

    /// Does nothing: only touches lead on.
    std::function<void()> OnCloseRequestedByBackButton() override {
        return [] {};
    }
    void Describe(Base::Fields& f) override;

protected:
    void OnInitialize() override;
    void OnHide() override { presentation.Kill(); }

private:
    /// Gift that pops up in the middle, is explained, and moves to its place.
    struct Gift {
        Engine::Ref<Engine::SceneObject> object, endPosition;
        Engine::Ref<Engine::Text> description;
        Engine::Ref<Engine::Text> caption; // replaces the description when the next gift appears; may be missing
        bool isQuiet = false;
        bool isExplainedOnWay = false; // the explanation stays while the gift moves
        bool endsWithPass = false;     // an advantage that the player loses when the month is over
        void Describe(Base::Fields& f) {
            FIELDS(f, object, endPosition, description, caption, isQuiet, isExplainedOnWay, endsWithPass);
        }
    };
    void Play();
    void OnSkip() { presentation.CompleteAll(); }
    void OnContinue();
    Engine::Sequence AnimateGift(const Gift& gift);
    void HideDescriptions() const;
    Engine::Tween Punch(Engine::SceneObject& object) const;

    Engine::Ref<ScreenTitleLocalize> wellDone;
    Engine::Ref<Engine::SceneObject> goldenTicket, startRewardPosition, tapToSkip, tapToClaim;
    Engine::Ref<Engine::Text> description, livesAmount, premiumMergeMaxEnergyText, premiumMergeEnergyText;
    Engine::Ref<GoldenPlayer> player;
    Engine::Ref<Engine::Button> acceptButton; // covers the whole window
    std::vector<Gift> gifts;
    std::string appearAudioKey, rewardAppearAudioKey;
    float rewardScaleTime = 0.2f, rewardStepDelayTime = 0.25f, rewardMoveTime = 0.25f, textScaleTime = 0.2f;
    Base::Curve rewardMoveEase = EaseCurve("InOutBack");
    float textFadeInTime = 0.1f, endPunchPower = 0.15f, endPunchDuration = 0.1f;
    Engine::Sequence presentation;
    Base::Connection click;
};

} // namespace Dodi
