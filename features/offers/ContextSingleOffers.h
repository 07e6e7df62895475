#pragma once

#include "features/offers/SingleOffers.h"

namespace Dodi {

/// Offers that come with the player's situation, and rest after their end. Those of the bank stand among its packs, and
/// rest until their time would have been over.
class ContextSingleOfferEventController final : public SingleOfferController {
public:
    enum class Place { Everywhere, Bank };

    ContextSingleOfferEventController(std::string_view className, MainManager& game,
                                      const ContextSingleOffersSettings& config, ContextSingleOfferStorageBase& save,
                                      Place place);

    /// Those of the bank change there, too; the others when the player comes home.
    void OnSetupBankScreenItems(BankScreen& bank) override;
    int GetPriority() const override { return ownConfig.ShowPriority; }
    void StartOffer(const std::string& name) override;

protected:
    std::vector<RunningEvent> RunningEvents() override;
    void UpdateStates() override;
    std::vector<const SingleOffer*> AllOffers() const override;
    void CompleteOffer() override;
    void Bought(bool) override { CompleteOffer(); }
    void TellDisplayed() const override;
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
