#pragma once

#include "features/offers/SingleOffers.h"

namespace Dodi {

/// Offers that start when the player's situation meets their condition, and have a cooldown after their end. Those with
/// Place::Bank are sold among the packs of the bank, and can return after their planned end.
class ContextSingleOfferEventController final : public SingleOfferController {
public:
    enum class Place { Everywhere, Bank };

    ContextSingleOfferEventController(std::string_view className, MainManager& game,
                                      const ContextSingleOffersSettings& config, ContextSingleOfferStorageBase& save,
                                      Place place);

    /// Offers of the bank are also updated when the bank opens; all others only when the player comes home.
    void OnSetupBankScreenItems(BankScreen& bank) override;
    int GetPriority() const override { return ownConfig.ShowPriority; }
    void StartOffer(const std::string& name) override;

protected:
    std::vector<RunningEvent> RunningEvents() override;
    void UpdateStates() override;
    std::vector<const SingleOffer*> AllOffers() const override;
    void CompleteOffer() override;
    void OnBought(bool) override { CompleteOffer(); }
    void ReportDisplayed() const override;
    std::string FrameType() const override;
    int BankItemOrder() const override { return ownConfig.BankItemOrder; }
    std::string Template(OfferPlacementTypes type) const override;
    FeatureMetaWidgetConfig WidgetConfig() const override;
    bool ShowsRewardsAtTheEnd() const override;
    Engine::Routine ShowRewards(std::vector<RewardInfo> rewards, std::string pinata) override;
    void AddToBank(BankScreen& bank) override;

private:
    const ContextSingleOffer* Offer() const { return FindOffer(ownConfig.Offers(), ownSave.OfferId); }

    const ContextSingleOffersSettings& ownConfig;
    ContextSingleOfferStorageBase& ownSave;
    const Place place;
};

} // namespace Dodi
