#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/mechanisms/FilledBox.h"
#include "match3/rules/objectives/Collect.h"
#include "match3/rules/objectives/Tokens.h"
#include "match3/rules/pieces/Cargo.h"

#include <memory>
#include <vector>

// Banks: a vault that can only be damaged after it has got all its keys, and guards that leave the keys when they
// break.
namespace Puzzle::Match3 {

/// Element that is drawn higher than its cells, by `Offset` twentieths of a cell. Fireballs hit it accordingly later.
class IFireballOffset {
public:
    virtual int Offset() const = 0;

protected:
    ~IFireballOffset() = default;
};

/// Takes explosions and fireballs: each hit id only once, and each drill only once, even if it crosses several cells of
/// the element. The health is not reduced here: IBankElement computes what a hit costs.
class BankDamageApplicator : public DamageApplicatorOf<BankDamageApplicator> {
public:
    static constexpr std::string_view Guid = "B8D58796-B9F0-4DB5-96D9-0B9562D25CB3";
    DamageResult Apply(std::int32_t& health, Damage& damage) override;

private:
    WithoutSourceDuplicationDamageApplicator rule{DamageType::Explosion | DamageType::Fireball,
                                                  {.StopFragileDamage = false}};
    std::vector<const IEntity*> drills;
};

/// Base of the vault and its guards. How much health a hit costs depends on what has dealt it, not on its value.
class IBankElement : public IElement, public ISeekerCargoRocketOffset, public IFireballOffset {
public:
    mutable Base::Signal<const Damage&> DamageApplied;

    int Health() const { return health; }

    CellOffset VerticalRocketCellOffset() const override { return {1, 1}; }
    CellOffset HorizontalRocketCellOffset() const override { return {0, 1}; }
    void AddState(StateDigest& digest) const override;

protected:
    using IElement::IElement;
    void SetUp(std::int32_t newHealth, std::vector<CellOffset> otherCells);
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;

private:
    int CostOf(const Damage& damage) const;

    int health = 0;
};

class BankKeyCellObjectData : public CellObjectData<BankKeyCellObjectData> {
public:
    static constexpr std::string_view Name = "BankKey", Guid = "FF548E0E-2658-4511-B8F1-715690B57097";
};

/// Key that a broken guard leaves for a vault to collect.
using IBankKeyCellObject = EntityOf<IGoalToken, BankKeyCellObjectData>;

class BankKeyCellObjectFeature : public CellObjectFeature<BankKeyCellObjectFeature, IBankKeyCellObject> {
public:
    static constexpr std::string_view Guid = "C2A66531-9688-4C0C-9AD2-350A6CDA5B20";
};

/// Base of the guards: leaves a key when it breaks.
class IBankGuard : public IBankElement {
public:
    /// Whether any vault still needs a key.
    bool IsNeedCollect() const;

protected:
    using IBankElement::IBankElement;
    void OnDie() override;
};

template <class TData>
class BankGuard : public EntityOf<IBankGuard, TData> {
public:
    BankGuard(const Origin& origin, const auto& feature) : EntityOf<IBankGuard, TData>(origin) {
        this->SetUp(this->Data().MaxHealth, this->Data().OtherCells());
        this->CloseCellsAfterDeath(feature.ReleaseTime);
    }
    int Offset() const override { return this->Data().Offset; }
};

template <class Self, class TObject>
class BankGuardFeature : public CellObjectFeature<Self, TObject> {
public:
    ValueRef<DeltaTime> ReleaseTime = DeltaTime(333); // nothing falls into its cells for this time after it broke

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

class BankDefenseCellObjectData : public CellObjectData<BankDefenseCellObjectData> {
public:
    static constexpr std::string_view Name = "BankDefense", Guid = "8906DC58-3D66-4AA7-B6C2-F6E93067B029";
    std::int32_t MaxHealth, Offset;

    explicit BankDefenseCellObjectData(std::int32_t maxHealth = 40, std::int32_t offset = 0)
        : MaxHealth(maxHealth), Offset(offset) {}

    /// Returns the cells besides the first one: of 2 x 2, or 2 x 3 with an offset.
    std::vector<CellOffset> OtherCells() const;
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};
class BankDefenseCellObjectFeature
    : public BankGuardFeature<BankDefenseCellObjectFeature, BankGuard<BankDefenseCellObjectData>> {
public:
    static constexpr std::string_view Guid = "5EFA3373-EF4E-42FD-AD63-B14D9BBD5523";
};

class BankGateCellObjectData : public CellObjectData<BankGateCellObjectData> {
public:
    static constexpr std::string_view Name = "BankGate", Guid = "C68F2E4D-671E-472A-B091-1A0FEC954BCB";
    std::int32_t MaxHealth, Offset, SizeX;

    explicit BankGateCellObjectData(std::int32_t maxHealth = 150, std::int32_t sizeX = 3, std::int32_t offset = 0)
        : MaxHealth(maxHealth), Offset(offset), SizeX(sizeX) {}

    /// Returns the cells besides the first one: of one row, or two rows with an offset.
    std::vector<CellOffset> OtherCells() const;
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(MaxHealth, Offset, SizeX); }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};
class BankGateCellObjectFeature
    : public BankGuardFeature<BankGateCellObjectFeature, BankGuard<BankGateCellObjectData>> {
public:
    static constexpr std::string_view Guid = "B4161F24-B24F-4E2D-BDF0-234863C73542";
};

class BankFenceCellObjectData : public CellObjectData<BankFenceCellObjectData> {
public:
    static constexpr std::string_view Name = "BankFence", Guid = "E3F06FDD-26D2-4535-8255-8057F85E03D2";
    std::int32_t MaxHealth, Offset;

    explicit BankFenceCellObjectData(std::int32_t maxHealth = 5, std::int32_t offset = 0)
        : MaxHealth(maxHealth), Offset(offset) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(MaxHealth, Offset); }

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

class BankFenceCellObjectFeature;

/// Fence of a bank: leaves no key, and loses health like ordinary elements.
class IBankFenceCellObject : public Element<BankFenceCellObjectData>,
                             public ISeekerCargoRocketOffset,
                             public IFireballOffset {
public:
    IBankFenceCellObject(const Origin& origin, const BankFenceCellObjectFeature& feature);
    int Offset() const override { return Data().Offset; }
    CellOffset VerticalRocketCellOffset() const override { return {1, 1}; }
    CellOffset HorizontalRocketCellOffset() const override { return {0, 1}; }

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
};

class BankFenceCellObjectFeature : public BankGuardFeature<BankFenceCellObjectFeature, IBankFenceCellObject> {
public:
    static constexpr std::string_view Guid = "1F37F929-7C60-43D1-B9FE-0B3AD916D9F7";
    std::int32_t MaxHealth = 5; // for the level editor
};

class BankObjectiveCellObjectData : public CellObjectData<BankObjectiveCellObjectData> {
public:
    static constexpr std::string_view Name = "BankObjective", Guid = "9AD5183A-068D-43D7-8164-1B4867E640AB";
};
class BankObjectiveCellObjectFeature
    : public AutoObjectiveCellObjectFeature<BankObjectiveCellObjectFeature, BankObjectiveCellObjectData> {
public:
    static constexpr std::string_view Guid = "2F15D876-D446-4ACF-8253-4B9821641B26";
};

class BankCellObjectData : public CellObjectData<BankCellObjectData> {
public:
    static constexpr std::string_view Name = "Bank", Guid = "33A7588A-D179-44DA-B513-3BDFDD27E69C";
    std::int32_t MaxHealth, KeyCount, CoinCount, Offset;

    explicit BankCellObjectData(std::int32_t maxHealth = 60, std::int32_t keyCount = 4, std::int32_t coinCount = 100,
                                std::int32_t offset = 0)
        : MaxHealth(maxHealth), KeyCount(keyCount), CoinCount(coinCount), Offset(offset) {}

    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;

protected:
    bool EqualsByContent(const IEntityData&) const override { return true; }
};

class BankCellObjectFeature;

/// Vault. It can't be damaged until it has got all its keys. When it breaks, its coins fall out and the level is won.
class IBankCellObject : public EntityOf<IBankElement, BankCellObjectData>, public IPriorityCollectObject {
public:
    mutable Base::Signal<> Opened;
    mutable Base::Signal<> Damaged; // a fireball has hit the vault while it was locked
    mutable Base::Signal<DeltaTime> FlyCoinStarted;

    IBankCellObject(const Origin& origin, const BankCellObjectFeature& feature);

    int KeyCount() const { return keyCount; }
    int KeyMax() const { return Data().KeyCount; }
    bool IsLock() const { return healthLock != nullptr; }
    int RewardCoin() const { return Data().CoinCount; }
    int Offset() const override { return Data().Offset; }

    CellOffset VerticalRocketCellOffset() const override { return {1, 2}; }

    int UpdatePriority() const override { return 10; }
    const IEntity* GetObserver() const override { return this; }
    bool IsNeedCollect(const IEntityData& data) const override;
    bool TryCollectCellObject(ICellObject& object) override;

    /// Unlocks the vault if it has got all its keys.
    void Open();

    void AddState(StateDigest& digest) const override;

protected:
    void OnChangeOwner(Cell* oldOwner, Cell* newOwner) override;
    void OnDie() override;
    void OnRelease() override;

private:
    void ReleaseCoins();
    void StopCollecting();

    const BankCellObjectFeature& feature;
    int keyCount = 0;
    std::shared_ptr<ReleasableLock> healthLock; // null = open; protects the vault from hits and boosters
    ICollectBoardComponent* collector = nullptr;
};

/// Unlocks a vault. Sent by the screen when the last key has arrived: only the screen knows how long keys fly.
class OpenBankCommand : public Command<OpenBankCommand> {
public:
    static constexpr std::string_view FeatureName = "OpenBank", Guid = "68A2D7F8-C2A3-40B1-9B2F-827016A44438",
                                      FeatureGuid = "17D0A193-EEEC-44EE-AAFD-93421E46492F";
    ObjectId Bank;

    explicit OpenBankCommand(ObjectId bank = {}) : Bank(bank) {}
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Bank); }
    void Execute(Game& game) const;
};

class BankCellObjectFeature : public CellObjectFeature<BankCellObjectFeature, IBankCellObject> {
public:
    static constexpr std::string_view Guid = "FEA6FAAC-CC95-4C2B-8FA6-D5128AE7FB50";

    // Time until the first coins, between two coins of a cell, and from the last coin to the victory.
    ValueRef<DeltaTime> BeforeCoinSpawnDelay = DeltaTime(500), BetweenCoinSpawnTimeout = DeltaTime(300),
                        AfterSpawnDelay = DeltaTime(1000);
    std::int32_t CoinGroupCount = 30; // number of objects among which all coins are divided

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game& game) const override;
};

class BankGoalsBoardComponentData : public BoardComponentData<BankGoalsBoardComponentData> {
public:
    static constexpr std::string_view Name = "BankGoals", Guid = "3A80AEB0-C471-4CE5-8C75-2BC8DC573E40";

protected:
    bool EqualsByContent(const IEntityData&) const override { return false; }
};

/// For reports: remaining health of the vaults and of their defences (BankDefense), but not of gates and fences.
class IBankGoalsBoardComponent : public BoardComponent<BankGoalsBoardComponentData> {
public:
    struct Goal {
        std::string_view Name;
        int Health, InitialHealth;
    };

    using BoardComponent::BoardComponent;

    /// Returns an empty list for levels without a bank.
    std::vector<Goal> GetBankGoals() const;

protected:
    void OnInit() override;

private:
    int HealthOf(std::string_view kind) const;

    std::vector<Goal> initialGoals; // at the start of the level
};

class BankGoalsBoardComponentFeature
    : public BoardComponentFeature<BankGoalsBoardComponentFeature, IBankGoalsBoardComponent> {
public:
    static constexpr std::string_view Guid = "CD1D702E-E583-4F2F-BEE5-F1EF28C11824";
    /// Unlike most features, this one stores no parameters.
    void Serialize(OrderedSerializer::IOrderedSerializer&) override {}
};

} // namespace Puzzle::Match3
