#pragma once

#include "app/shop/ContextOffers.h"
#include "app/time/Pace.h"
#include "engine/content/Json.h"
#include "engine/time/OwnRoutine.h"
#include "features/GameFeature.h"
#include "features/common/EventButton.h"

#include <set>

namespace Dodi {

class MainManager;
class OffersScreen;

/// Sells packs on the offers screen, some of them for nothing, until the time is over or none is left. Which offer
/// comes, and when, is decided below.
class OffersEventController : public GameFeature<ControllerConfig, OfferStateStorageBase>,
                              public IEnterMetaHandler,
                              public IEnterMetaShowChainHandler,
                              public IUpdatable {
public:
    // --- for developers
    std::vector<DeveloperCommand> DeveloperCommands() override;
    /// This one, whoever it is for, and whenever.
    void StartOffer(const std::string& id);
    void ResetOffer() {
        if (offer) CompleteCurrentOffer();
    }
    void SetEndDate_ByCheats(Base::DateTime endTime);

    // --- moments of the game
    void EnterMeta(GameState from) override;
    bool IsNeedLockInputBeforeShowChain() const override { return offer && !isShown; }
    void Show(GameState from, Engine::Completion<Shown> done) override;
    void Update() override;

protected:
    OffersEventController(std::string_view className, MainManager& game, const ControllerConfig& config,
                          OfferStateStorageBase& save);

    std::vector<RunningEvent> RunningEvents() override;
    void Begin() override { UpdateCurrentSegment(); }
    void End() override;

    /// Looks whether the offer still runs, or another one begins.
    virtual void UpdateCurrentSegment() = 0;
    virtual std::string FrameType() const { return "OffersScreen"; }
    /// The button beside the room, while an offer runs.
    virtual FeatureMetaWidgetConfig Widget() const = 0;
    /// It is shown once, and keeps neither time nor place.
    virtual bool IsOneShot() const { return false; }
    /// All that there are, whether they run or not.
    virtual std::vector<const PackOffer*> AllOffers() const = 0;
    virtual std::vector<const OfferPackData*> PacksLeft() const = 0;
    virtual void Taken(const OfferPackData& pack) = 0;
    /// Makes the record ready for the next one.
    virtual void ClearState() = 0;
    virtual void ScreenIsShown() {}
    /// What he has taken last flies home when the offer ends with it.
    virtual bool ShowsRewardsAtTheEnd() const { return false; }
    virtual void Tell(const std::string& /*event*/, std::vector<Engine::Json::Member> /*values*/ = {}) const {}

    /// The first for this player, or null.
    const OfferSegment* ChooseSegment(const PackOffer& newOffer) const;
    void StartOffer(const PackOffer& newOffer, const OfferSegment& newSegment, Base::DateTime end);
    /// Of an earlier day.
    void GoOn(const PackOffer& newOffer, const OfferSegment& newSegment) { offer = &newOffer, segment = &newSegment; }
    void CompleteCurrentOffer();
    std::string RunName() const;
    void LogTimes(const char* kind, const std::string& id, const EventWindow& window) const;

    const PackOffer* offer = nullptr; // null while none runs
    const OfferSegment* segment = nullptr;
    /// The screen, also while another window covers it.
    bool IsOpen() const { return playing.IsRunning(); }

private:
    Base::TimeSpan TimeLeft() const;
    OffersScreen* Screen() const;
    void Open(Engine::Completion<Shown> done = {});
    void ShowOffersScreen(std::function<void()> closed);
    void Claim(const OfferPackData& pack);
    std::optional<ShopItem> FindItem(const std::string& shopItemId);
    void Delivered(const ShopItem& item, bool isLate);
    /// Once the player has taken a pack.
    bool IsSoldOut() const { return PacksLeft().empty() || segment->enableToBuyOnlyOnePack; }
    void RefreshWidget();

    EventButtonConfig buttonConfig; // that of the offer
    EventButton button;
    std::vector<RewardInfo> lastTaken; // the last pack, while the screen is open
    Pace updates{1};
    bool isShown = false; // in the chain of what the player sees when he comes home
    Engine::OwnRoutine playing, rewardsLeft;
    Base::Connections events;
};

/// The offers of the calendar: each pack leads to the next.
class CascadeOffersController final : public OffersEventController {
public:
    CascadeOffersController(MainManager& game, const OffersRemoteConfig& config);

    int GetPriority() const override { return ownConfig.ShowPriority; }

protected:
    void UpdateCurrentSegment() override;
    FeatureMetaWidgetConfig Widget() const override;
    std::vector<const PackOffer*> AllOffers() const override { return PointersTo<PackOffer>(ownConfig.Offers); }
    std::vector<const OfferPackData*> PacksLeft() const override;
    void Taken(const OfferPackData& pack) override;
    void ClearState() override { ClearOfferState(); }
    void Tell(const std::string& event, std::vector<Engine::Json::Member> values) const override;

private:
    bool TryGetSavedOffer();
    void LoadOwnPictures();

    const OffersRemoteConfig& ownConfig;
    std::set<std::string> loadedSpriteAtlasesIds; // of offers whose pictures are there or on their way
};

/// Offers that come with the player's situation, after a level, and rest after their end.
class ContextOffersEventController final : public OffersEventController, public IMatch3LevelCompleteHandler {
public:
    ContextOffersEventController(MainManager& game, const ContextOffersRemoteConfig& config);

    int GetPriority() const override { return ownConfig.ShowPriority; }
    void CompleteMatch3(bool, int) override { hasPlayed = true; }
    bool IsNeedLockInputBeforeShowChain() const override {
        return hasPlayed && OffersEventController::IsNeedLockInputBeforeShowChain();
    }
    void Show(GameState from, Engine::Completion<Shown> done) override;

protected:
    void UpdateCurrentSegment() override;
    std::string FrameType() const override;
    FeatureMetaWidgetConfig Widget() const override;
    bool IsOneShot() const override;
    std::vector<const PackOffer*> AllOffers() const override { return PointersTo<PackOffer>(ownConfig.Offers()); }
    std::vector<const OfferPackData*> PacksLeft() const override;
    void Taken(const OfferPackData& pack) override;
    void ClearState() override;
    void ScreenIsShown() override;
    bool ShowsRewardsAtTheEnd() const override { return true; }

private:
    const ContextOffer* Current() const { return offer ? FindOffer(ownConfig.Offers(), offer->id) : nullptr; }
    void Rest(const std::string& id);

    const ContextOffersRemoteConfig& ownConfig;
    ContextOfferStateStorage& ownSave;
    bool hasPlayed = false;
};

} // namespace Dodi
