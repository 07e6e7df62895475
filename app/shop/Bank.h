#pragma once

#include "app/conditions/ConditionsChecker.h"
#include "app/shop/PurchaseManager.h"
#include "online/configs/FeatureConfig.h"

namespace Dodi {

/// Something for real money, and how it is shown.
struct BankPack {
    std::string ID, ShopItemId, StickerLocalizeTerm, ViewId;
    std::vector<RewardInfo> RewardInfos;

    void Describe(Base::Fields& f);
};

/// A pack in the list of a segment. The short list is what the player sees until he asks for more.
struct BankPackData {
    std::string Pack;
    bool IsFullBank = false;         // not in the short list
    std::int32_t ShortBankIndex = 0; // places in the lists
    std::int32_t FullBankIndex = 0;  // -1: not in the full list
    void Describe(Base::Fields& f) { FIELDS(f, Pack, IsFullBank, ShortBankIndex, FullBankIndex); }
};

/// What the bank sells to some of the players.
struct BankSegment {
    std::string ID;
    bool Active = true;
    std::int32_t Priority = 0; // the lowest is asked first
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

/// To whom the segments belong. One that is not listed is for nobody.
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

/// Something that stands in the bank: a pack and its place.
struct BankItem : BankPack {
    bool IsFullBank = false;
    int ShortBankIndex = 0, FullBankIndex = 0;
};

/// Makes the bank better for a while: by how much the coins of a product are multiplied.
class IBankSegmentationMiddleware {
public:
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

    /// When something has changed that conditions ask for. Without any that fits, the last one stays.
    void UpdateCurrentSegment();
    /// Null while none has ever fitted.
    const BankSegment* CurrentSegment() const { return currentSegment; }
    std::vector<BankItem> GetBankItems() const;

    void AddMiddleware(const IBankSegmentationMiddleware& middleware);
    void RemoveMiddleware(const IBankSegmentationMiddleware& middleware);
    bool IsModified() const { return !middlewares.empty(); }
    /// 1 when it is as always. Several add up.
    float MultiplierOf(const std::string& shopItemId, bool isByDefault = true) const;

    /// With the coins that it brings now.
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
