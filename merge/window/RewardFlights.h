#pragma once

#include "engine/scene/SceneObject.h"
#include "merge/window/QuestPanel.h"
#include "widgets/TweenConfig.h"

#include <optional>

namespace MergeGame {

/// Times of the animations of rewards, in seconds. The flights are configured in `configs/flights/`.
class RewardFlightsConfig final : public Engine::Config {
public:
    /// For a completed quest. ItemsDelay: between two of the items that are handed in. The other times begin when the
    /// first of them leaves the board. GeneralStartDelay: until the first currency leaves the quest. RewardsDelay: from
    /// there to the second one (photos come before energy). ObjectsDelay: until items of the reward leave.
    struct FlyFromQuestsUiAnimationGeneralConfig {
        float ItemsDelay = 0.12f, GeneralStartDelay = 0.55f, RewardsDelay = 0.25f, ObjectsDelay = 0.55f;
        float QuestPanelPlayRewardAnimationDelay = 0.2f; // until the quest plays its animation
        float QuestPanelItemHideDelay = 0.6f;            // from the arrival of the last item to the next quest
        void Describe(Base::Fields& f);
    };
    /// Bought or won items, which are shown over the board before they fly away.
    struct PurchasedObjectsAnimationConfig {
        Dodi::TweenConfig AppearScaleXConfig{0.35f}, AppearScaleYConfig{0.35f}, AppearAlphaConfig{0.15f, "Linear"},
            AppearRotationConfig{0.35f};
        float AppearAngle = -25; // initial angle, in degrees
        float AppearDelay = 0.1f, ShownFor = 0.35f, FlyDelay = 0.12f;
        float Darkness = 0.5f;            // of the dimming, from 0 to 1
        Base::Vector2 Distance{230, 250}; // from one to the next, five in a row
        void Describe(Base::Fields& f);
    };
    FlyFromQuestsUiAnimationGeneralConfig FlyFromQuestsAnimationConfig;
    PurchasedObjectsAnimationConfig PurchasedObjects;

    void Describe(Base::Fields& f) override;
};

/// Picture of an item with its number.
class PurchasedView final : public Engine::Component {
public:
    void Show(const MainConfig& config, const KnownObjectInfo& item, int count);
    void Appear(const RewardFlightsConfig::PurchasedObjectsAnimationConfig& times, float delay);
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<ItemPicture> icon;
    Engine::Ref<Engine::Text> count;
};

/// Lets rewards and purchases fly over the window to their counters. Until they arrive they are reserved: they are not
/// shown in the counter, and can't be spent.
class RewardFlights final : public Engine::Component {
public:
    void Show(MergeController& game);

    /// Shows goods that the player has already got, as soon as the board is visible.
    void ShowReceived(const Purchase& received);
    /// Reserves goods that the player has already got, without showing them. Something else must show and release them.
    void Reserve(const Purchase& received);
    struct Landing {
        Engine::Ref<Engine::SceneObject> target;
        std::function<void(int portion)> onLanded;
    };
    /// Returns where a currency flies to, and what must be called for each portion that has arrived.
    Landing LandingOf(CurrencyType currency);
    /// Sets whether coins from other windows may fly to the counter of this one.
    void SetCoinTargetEnabled(bool isEnabled) const;
    /// Animates what was bought since the last call. Only call it while nothing covers the board, or (`isCovered`) only
    /// a window that leaves the counters visible: then only currencies fly, in front of that window.
    void FlyPurchases(bool isCovered);
    /// True after the player has closed the window of a new level, until its rewards fly.
    bool BringsNewLevel() const { return levelTakenAt.has_value(); }
    /// Lets the number of a new level fly to the album button, and then calls `onLanded`.
    void FlyNewLevel(int level, Base::Vector3 from, std::function<void()> onLanded);
    /// Lets a coin fly from a sold item to the counter.
    void FlyCoin(Base::Vector3 from);

    /// True while purchases are shown over the board, or fly from there.
    bool ShowsPurchases() const { return blocker->IsActive(); }
    /// Raised when the photos have arrived that complete a level of the season pass.
    Base::Signal<> LevelReached;

    void Describe(Base::Fields& f) override;

private:
    struct HandedIn {
        KnownObjectInfo item;
        Base::Vector3 from;
        bool isFromRight; // from the right half of the board
    };
    /// Shows one kind of bought goods: it appears at `position` after `delay`, stays for `waitTime`, and flies away. In
    /// seconds.
    using ShowGoods = std::function<void(Base::Vector3 position, float delay, float waitTime)>;

    void PayQuest(const QuestsManager::Completion& completion);
    /// Lets the handed in items fly to the quest. Calls `onDone` when the last one has arrived.
    void FlyItems(const std::vector<HandedIn>& items, const Engine::Ref<QuestItem>& quest,
                  std::function<void()> onDone);
    /// Returns one entry for each kind of goods.
    std::vector<ShowGoods> GroupGoods(const std::vector<Purchase>& bought);
    /// Shows bought or won goods in a row over the board. For a new level the board is not dimmed, as the window of
    /// that level has only just closed.
    void ShowRow(const std::vector<Purchase>& bought, bool isOfNewLevel);
    /// What a currency comes from: a completed quest, the row of goods over the board, or the middle of the window.
    enum class Source : std::uint8_t { Quest, Row, Middle };
    /// For `waitTime` see Dodi::Flight.
    Engine::Sequence FlyCurrency(CurrencyType currency, int amount, Base::Vector3 from, float delay, Source source,
                                 float waitTime = 0);
    /// Lets items of one kind fly to the stack, as a single picture.
    Engine::Sequence FlyToStack(const KnownObjectInfo& item, int count, Base::Vector3 from, float delay);
    /// Lets the items of a quest's reward fly to the stack, one after the other.
    void FlyPresents(const std::vector<QuestTarget>& items, Base::Vector3 from, float delay);
    /// Blocks all touches of the window until the flight is over.
    void BlockUntilEnd(Engine::Sequence flight);
    /// Locks all input until the photos that complete a level have arrived, and then raises LevelReached.
    void RaiseLevelReachedAfter(Engine::Sequence flight);
    void BringFromStack(const ObjectLogic& item, Base::Vector3 to, std::function<void()> onLanded);

    CurrencyStats& StatsOf(CurrencyType currency) const;
    CurrencyBar& BarOf(CurrencyType currency) const;
    std::shared_ptr<Engine::Sprite> IconOf(const KnownObjectInfo& item) const;
    /// Returns null if the item has no shadow of its own.
    std::shared_ptr<Engine::Sprite> ShadowOf(const KnownObjectInfo& item) const;
    bool IsPlaying() const { return game && game->GameStarted(); }

    Engine::Ref<MergeController> game;
    Base::Connections gameConnections;
    std::vector<HandedIn> handedIn;
    std::vector<Purchase> purchases;
    int pendingFlights = 0;             // flights until whose end `blocker` is active
    std::optional<double> levelTakenAt; // when the player has closed the window of a new level
    std::shared_ptr<RewardFlightsConfig> config;
    Engine::Ref<CurrencyBar> coinsBar, energyBar;
    Engine::Ref<AlbumButton> albumButton;
    Engine::Ref<QuestPanel> questPanel;
    Engine::Ref<StackPanel> stackPanel;
    Engine::Ref<Engine::SceneObject> blocker; // covers the window and takes all touches
    Engine::Ref<Engine::Image> dim;
    Engine::Ref<PurchasedView> purchasedView; // template
};

} // namespace MergeGame
