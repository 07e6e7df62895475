#pragma once

#include "engine/scene/SceneObject.h"
#include "merge/window/QuestPanel.h"
#include "widgets/TweenConfig.h"

#include <optional>

namespace MergeGame {

/// When things leave for their places around the board, in seconds. How each one flies stands in `configs/flights/`.
class RewardFlightsConfig final : public Engine::Config {
public:
    /// Of a quest, counted from the moment in which it is handed in: its items follow each other there; its rewards
    /// leave it, photos before energy, and items at a time of their own; and when what was wanted has come the next
    /// quest takes its place.
    struct FlyFromQuestsUiAnimationGeneralConfig {
        float ItemsDelay = 0.12f, GeneralStartDelay = 0.55f, RewardsDelay = 0.25f, ObjectsDelay = 0.55f;
        float QuestPanelPlayRewardAnimationDelay = 0.2f; // until the quest moves itself
        float QuestPanelItemHideDelay = 1.05f;
        void Describe(Base::Fields& f);
    };
    /// What was bought or won stands over the board before it leaves.
    struct PurchasedObjectsAnimationConfig {
        Dodi::TweenConfig AppearScaleXConfig{0.35f}, AppearScaleYConfig{0.35f}, AppearAlphaConfig{0.15f, "Linear"},
            AppearRotationConfig{0.35f};
        float AppearAngle = -25; // from which it turns upright
        float AppearDelay = 0.1f, ShownFor = 0.35f, FlyDelay = 0.12f;
        float Darkness = 0.5f;            // around it, from 0 to 1
        Base::Vector2 Distance{230, 250}; // from one to the next, five in a row
        void Describe(Base::Fields& f);
    };
    FlyFromQuestsUiAnimationGeneralConfig FlyFromQuestsAnimationConfig;
    PurchasedObjectsAnimationConfig PurchasedObjects;

    void Describe(Base::Fields& f) override;
};

/// So much of something, as a picture with its number.
class PurchasedView final : public Engine::Component {
public:
    void Show(const MainConfig& config, const KnownObjectInfo& item, int count);
    void Appear(const RewardFlightsConfig::PurchasedObjectsAnimationConfig& how, float delay);
    void Describe(Base::Fields& f) override;

private:
    Engine::Ref<ItemPicture> icon;
    Engine::Ref<Engine::Text> count;
};

/// What the player has earned, bought or thrown away flies over the window to its place. Until it is there it is
/// reserved: it can neither be seen in its counter nor be spent.
class RewardFlights final : public Engine::Component {
public:
    void Show(MergeController& game);

    /// The player has it already, and is about to see it come.
    void ShowReceived(const Purchase& received);
    /// The same where something else shows it, until it has landed.
    void Reserve(const Purchase& received);
    struct Landing {
        Engine::Ref<Engine::SceneObject> place;
        std::function<void(int portion)> landed;
    };
    Landing LandingOf(CurrencyType currency);
    /// Other windows send their coins here unless something covers the board.
    void SetSeen(bool isSeen) const;
    /// What was bought meanwhile: to be called while nothing covers the board, or only a window with the bars. Over
    /// that one comes what is for them.
    void FlyPurchases(bool isCovered);
    /// What it has brought comes while its window still leaves.
    bool BringsNewLevel() const { return levelTakenAt.has_value(); }
    /// The number comes to the album button, which has it from then on.
    void FlyNewLevel(int level, Base::Vector3 from, std::function<void()> landed);
    /// For an item that was thrown away here.
    void FlyCoin(Base::Vector3 from);

    /// They stand over the board, or are on their way from there.
    bool ShowsPurchases() const { return blocker->IsActive(); }
    /// The photos that bring a new level of the season pass have landed.
    Base::Signal<> LevelReached;

    void Describe(Base::Fields& f) override;

private:
    struct HandedIn {
        KnownObjectInfo item;
        Base::Vector3 from;
        bool isFromRight; // of the board
    };
    /// One kind of what was bought: comes to a place in the window after a delay, and leaves when it has stood there.
    using Thing = std::function<void(Base::Vector3 place, float delay, float rest)>;

    void PayQuest(const QuestsManager::Completion& completion);
    /// Answers when the last one has come.
    void FlyItems(const std::vector<HandedIn>& items, const Engine::Ref<QuestItem>& quest, std::function<void()> done);
    std::vector<Thing> Sort(const std::vector<Purchase>& bought);
    /// Shows in a row over the board what was received. For a new level the board is not darkened: the window that
    /// tells of it has just done that.
    void ShowRow(const std::vector<Purchase>& bought, bool isOfNewLevel);
    /// It is heard when it leaves, or already when it comes.
    enum class Heard : std::uint8_t { Leaving, Coming };
    Engine::Sequence FlyCurrency(CurrencyType currency, int amount, Base::Vector3 from, float delay,
                                 Heard heard = Heard::Leaving, bool isCountedLate = false, float rest = 0);
    /// Several of a kind fly as one.
    Engine::Sequence FlyToStack(const KnownObjectInfo& item, int count, Base::Vector3 from, float delay);
    /// The items of a quest come out of it together, and leave one after the other.
    void FlyPresents(const std::vector<QuestTarget>& items, Base::Vector3 from, float delay);
    /// Nothing can be touched until it is over.
    void Await(Engine::Sequence flight);
    /// Nobody leaves before the photos have landed that bring a new level.
    void AwaitLevel(Engine::Sequence flight);
    void BringFromStack(const ObjectLogic& item, Base::Vector3 to, std::function<void()> landed);

    CurrencyStats& StatsOf(CurrencyType currency) const;
    CurrencyBar& BarOf(CurrencyType currency) const;
    std::shared_ptr<Engine::Sprite> IconOf(const KnownObjectInfo& item) const;
    /// None where it is that of its icon.
    std::shared_ptr<Engine::Sprite> ShadowOf(const KnownObjectInfo& item) const;
    bool IsPlaying() const { return game && game->GameStarted(); }

    Engine::Ref<MergeController> game;
    Base::Connections news;
    std::vector<HandedIn> handedIn;
    std::vector<Purchase> purchases;
    int awaited = 0;                    // flights
    std::optional<double> levelTakenAt; // when the player touched the window of a new level away
    std::shared_ptr<RewardFlightsConfig> config;
    Engine::Ref<CurrencyBar> coinsBar, energyBar;
    Engine::Ref<AlbumButton> albumButton;
    Engine::Ref<QuestPanel> questPanel;
    Engine::Ref<StackPanel> stackPanel;
    Engine::Ref<Engine::SceneObject> blocker; // nothing can be touched below it
    Engine::Ref<Engine::Image> dim;
    Engine::Ref<PurchasedView> purchasedView; // a template
};

} // namespace MergeGame
