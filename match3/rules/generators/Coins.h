#pragma once

#include "match3/rules/elements/ShrinkingLine.h"

namespace Puzzle::Match3 {

class CoinCellObjectData : public CellObjectData<CoinCellObjectData> {
public:
    static constexpr std::string_view Name = "Coin", Guid = "F8B919D5-8343-485E-9CE9-DDD112098005";
    std::int32_t Cost = 0;
    bool IsMainReward = false, IsBankCoin = false;
    std::int32_t SorterPriority = 0; // order among coins, for views

    explicit CoinCellObjectData(std::int32_t cost = 0, bool isMainReward = false, bool isBankCoin = false,
                                std::int32_t sorterPriority = 0)
        : Cost(cost), IsMainReward(isMainReward), IsBankCoin(isBankCoin), SorterPriority(sorterPriority) {}

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        s.AddAny(IsMainReward, Cost);
        if (s.Version() >= 1) s.AddAny(IsBankCoin, SorterPriority);
    }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

/// Coin that is collected as soon as it appears. Coins belong to the end of a level, or to levels with a bank: only
/// there are they shown, and paid with the `RewardData` of the finish sequence.
class ICoinCellObject : public CellObject<CoinCellObjectData> {
public:
    explicit ICoinCellObject(const Origin& origin) : CellObject(origin, 1000) {}

    int Cost() const { return Data().Cost; }
    bool IsMainReward() const { return Data().IsMainReward; }
    bool IsBankCoin() const { return Data().IsBankCoin; }
    int SorterPriority() const { return Data().SorterPriority; }

    void OnTick(DeltaTime) override { Die(); }
};

class CoinCellObjectFeature : public CellObjectFeature<CoinCellObjectFeature, ICoinCellObject> {
public:
    static constexpr std::string_view Guid = "D0E1923C-D95E-43EE-BF5E-154C1600DB80";
};

class CoinMakerCellObjectData : public ShrinkingLineData<CoinMakerCellObjectData> {
public:
    static constexpr std::string_view Name = "CoinMaker", Guid = "5EEA4659-ED76-4F11-B18E-28FEDDEF21C8";
    using ShrinkingLineData::ShrinkingLineData;
};

/// Coin maker: a long machine that only explosions damage.
class CoinMakerCellObjectFeature : public ShrinkingLineFeature<CoinMakerCellObjectFeature, CoinMakerCellObjectData> {
public:
    static constexpr std::string_view Guid = "D3731360-BFBD-460E-813F-4A92C9DC87FB", EditorHint = "Коинмейкер";
    static constexpr DamageType Vulnerability = DamageType::Explosion;
};

} // namespace Puzzle::Match3
