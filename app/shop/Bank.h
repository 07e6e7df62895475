#pragma once

#include "app/conditions/ConditionsChecker.h"
#include "app/shop/PurchaseManager.h"
#include "online/configs/FeatureConfig.h"

namespace Dodi {

/// Product for real money, and how the bank shows it.
struct BankPack {
    std::string ID, ShopItemId, StickerLocalizeTerm, ViewId;
    std::vector<RewardInfo> RewardInfos;

    void Describe(Base::Fields& f);
};

/// Place of a pack in the lists of a segment. The player sees the short list first, and the full one on request.
struct BankPackData {
    std::string Pack;
    bool IsFullBank = false;         // not in the short list
    std::int32_t ShortBankIndex = 0; // index in the short list
    std::int32_t FullBankIndex = 0;  // index in the full list; -1 = not in it
    void Describe(Base::Fields& f) { FIELDS(f, Pack, IsFullBank, ShortBankIndex, FullBankIndex); }
};

/// What the bank sells to a group of players.
struct BankSegment {
    std::string ID;
    bool Active = true;
    std::int32_t Priority = 0; // the lowest one is checked first
    std::vector<BankPackData> Packs;

    void Describe(Base::Fields& f) { FIELDS(f, ID, Active, Priority, Packs); }
};

class BankSegmentations final : public Engine::Config {
public:
    std::vector<BankPack> Packs;
    std::vector<BankSegment> Segments;

    const BankPack* FindPack(std::string_view id) const;
    void Describe(Base::Fields& f) override { FIELDS(f, Packs, Segments); }
};

/// Conditions that say to which players the segments belong. A segment that is not listed belongs to no player.
class ABBankSegmentations final : public ZephOnline::RemoteConfigWithInstance<ABBankSegmentations> {
public:
    struct Segment {
        std::string Id, Condition;
        void Describe(Base::Fields& f) { FIELDS(f, Id, Condition); }
    };
    std::vector<Segment> Segments;

    std::string GetCondition(std::string_view id) const;
    void Describe(Base::Fields& f) override;
};

/// Pack with its place in the bank.
struct BankItem : BankPack {
    bool IsFullBank = false;
    int ShortBankIndex = 0, FullBankIndex = 0;
};

/// Feature that raises the coins of products for a while.
class IBankSegmentationMiddleware {
public:
    /// Returns the factor, or 0 if this product is not raised. `isByDefault` is false for a purchase that is delivered
    /// later: its coins are only raised if it was ordered while the feature was running.
    virtual float HardCurrencyMultiplier(const std::string& productId, bool isByDefault) const = 0;

protected:
    ~IBankSegmentationMiddleware() = default;
};

/// Decides what this player can buy.
class BankSegmentationManager {
public:
    BankSegmentationManager(const BankSegmentations& config, const ABBankSegmentations& conditions,
                            const ConditionVariables& variables, PurchaseManager& purchases, const ShopGame& game);

    Base::Signal<> OnItemsChanged;

    /// Chooses the segment again. Called when something has changed that conditions depend on. If no segment fits, the
    /// last one stays.
    void UpdateCurrentSegment();
    /// Returns null until a segment has fitted.
    const BankSegment* CurrentSegment() const { return currentSegment; }
    std::vector<BankItem> GetBankItems() const;

    void AddMiddleware(const IBankSegmentationMiddleware& middleware);
    void RemoveMiddleware(const IBankSegmentationMiddleware& middleware);
    /// Returns true while a feature raises the coins of products.
    bool IsSaleRunning() const { return !middlewares.empty(); }
    /// Returns 1 without middlewares. The factors of several are added up.
    float MultiplierOf(const std::string& shopItemId, bool isByDefault = true) const;

    /// Returns the product with the coins that it brings now.
    ShopItem CreateShopItem(const BankPack& pack, bool isByDefault = true) const;

    void SendBankOpenEvent(bool isOpenByUser, const std::string& fromScreen) const;
    void SendMoreItemsEvent() const;

private:
    std::optional<ShopItem> FindItem(const std::string& shopItemId) const;

    const BankSegmentations& config;
    const ABBankSegmentations& conditions;
    const ConditionsChecker checker;
    const IStoreManager& store;
    const ShopGame game;
    const BankSegment* currentSegment = nullptr;
    std::vector<const IBankSegmentationMiddleware*> middlewares;
    Base::Connections purchased;
};

} // namespace Dodi
