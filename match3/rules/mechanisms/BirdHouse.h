#pragma once

#include "match3/rules/elements/Element.h"
#include "match3/rules/objectives/Tokens.h"
#include "puzzle/tools/ObjectControls.h"

#include <memory>
#include <string>
#include <vector>

// Elements that release a piece of a goal for each hit. Hits don't destroy them.
namespace Puzzle::Match3 {

class ILevelObjective;

/// Damage rule that stops every hit and never reduces the health. Hits of the given types count while `canDamage`
/// returns true.
class BirdHouseDamageApplicator : public DamageApplicatorOf<BirdHouseDamageApplicator> {
public:
    static constexpr std::string_view Guid = "432A11FC-B508-4155-AC65-3E17C0CCB4B4";

    explicit BirdHouseDamageApplicator(DamageType damageTypes = DamageType::Invalid,
                                       std::function<bool()> canDamage = nullptr)
        : damageTypes(damageTypes), canDamage(std::move(canDamage)) {}

    DamageResult Apply(std::int32_t& health, Damage& damage) override;

private:
    DamageType damageTypes;
    std::function<bool()> canDamage;
};

struct BirdHouseSettings {
    ValueRef<DeltaTime> ScoreSpawnPeriod = DeltaTime(2000); // shortest time between two pieces
    ValueRef<DeltaTime> DesyncTimoutRange = DeltaTime(150); // limit of the random delay of each house
    DamageType DamageTypes = DamageType::Explosion | DamageType::MatchSibling;
    bool DestroyAfterObjectiveFinished = true;

    /// Stores `DamageTypes` as a list of single types.
    void SerializeDamageTypes(OrderedSerializer::IOrderedSerializer& s);
};

/// Releases a piece for each hit, one after the other, until the goal for these pieces is reached.
class IBirdHouseCellObject : public IElement {
public:
    mutable Base::Signal<> Score;      // a piece has been released
    mutable Base::Signal<> ScoreEnded; // the goal is reached, and the element stays

    bool CanDamage() const;

    /// True if the pieces that this and equal elements still have to release are enough to reach the goal.
    bool IsAtWork() const override;

    void OnTick(DeltaTime dt) override;
    void AddState(StateDigest& digest) const override;

protected:
    explicit IBirdHouseCellObject(const Origin& origin) : IElement(origin, 1) {}
    void SetUp(const BirdHouseSettings& newSettings);
    virtual std::shared_ptr<ICellObjectData> MakePiece() const = 0;
    void OnInit() override;
    void OnRelease() override;

private:
    void ReleasePiece();

    const BirdHouseSettings* settings = nullptr;
    const ILevelObjective* goal = nullptr;
    ILockToken* stabilityLock = nullptr;
    int hits = 0;                   // that still have to release a piece
    Time lastPieceTime;             // when the last piece was prepared
    DeltaTime delay;                // from the preparation of a piece to its release
    std::vector<Time> releaseTimes; // of the prepared pieces
    bool isComplete = false;
};

template <class Self>
class BirdHouseData : public CellObjectData<Self> {
public:
    std::int32_t ScoreSpawnPeriod; // stored, but not used: the rules define it

    explicit BirdHouseData(std::int32_t scoreSpawnPeriod = 2000) : ScoreSpawnPeriod(scoreSpawnPeriod) {}
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        std::vector<std::int64_t> dropped;
        if (s.Version() < 1) s.AddAny(dropped);
        if (s.Version() <= 1) s.AddAny(ScoreSpawnPeriod);
    }
};

template <class TData, class TGoal>
class BirdHouse : public EntityOf<IBirdHouseCellObject, TData> {
public:
    BirdHouse(const Origin& origin, const BirdHouseSettings& settings) : EntityOf<IBirdHouseCellObject, TData>(origin) {
        this->SetUp(settings);
    }

protected:
    std::shared_ptr<ICellObjectData> MakePiece() const override { return std::make_shared<TGoal>(); }
};

/// Reports a house without a goal, and a goal without a house.
void CheckBirdHouse(const Game& game, const EntityTypeId& house, const EntityTypeId& piece, ProblemList& reporter);

template <class Self, class TData, class TGoal>
class BirdHouseFeature : public CellObjectFeature<Self, BirdHouse<TData, TGoal>>, public BirdHouseSettings {
public:
    std::uint8_t Version() const override { return 1; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override {
        CellObjectFeature<Self, BirdHouse<TData, TGoal>>::Serialize(s);
        s.AddAny(ScoreSpawnPeriod);
        SerializeDamageTypes(s);
        if (s.Version() >= 1)
            s.AddAny(DestroyAfterObjectiveFinished);
        else
            DestroyAfterObjectiveFinished = true;
    }

protected:
    std::vector<std::shared_ptr<ICellObjectActions>> GetEditorActions(Game&) const override {
        return {std::make_shared<OnOffCellObjectFeatureControl>(
            this->EntityType(), std::make_shared<TData>(ScoreSpawnPeriod.Value().Milliseconds()),
            std::string(Self::EditorHint))};
    }
    void CheckGameState(const Game& game, ProblemList& reporter) const override {
        CellObjectFeature<Self, BirdHouse<TData, TGoal>>::CheckGameState(game, reporter);
        CheckBirdHouse(game, this->EntityType(), TGoal().EntityTypeId(), reporter);
    }
};

// Mail box: releases letters, and stays when the goal is reached

class MailBoxObjectiveCellObjectData : public CellObjectData<MailBoxObjectiveCellObjectData> {
public:
    static constexpr std::string_view Name = "Letter", Guid = "60AF098B-43B5-4DF6-A0F1-8F31ED5BE661";
};
class MailBoxObjectiveCellObjectFeature
    : public AutoObjectiveCellObjectFeature<MailBoxObjectiveCellObjectFeature, MailBoxObjectiveCellObjectData> {
public:
    static constexpr std::string_view Guid = "4BA9A5FD-2E01-4322-BCF4-82FC5A7A9B2D";
};

class MailBoxCellObjectData : public BirdHouseData<MailBoxCellObjectData> {
public:
    static constexpr std::string_view Name = "DamageCollector", Guid = "17CA2BFF-C275-43BB-ACAE-BCF525923EB1";
    using BirdHouseData::BirdHouseData;
};
class MailBoxCellObjectFeature
    : public BirdHouseFeature<MailBoxCellObjectFeature, MailBoxCellObjectData, MailBoxObjectiveCellObjectData> {
public:
    static constexpr std::string_view Guid = "CE076F66-E59C-4369-BE52-483A7AFEDCE1", EditorHint = "Уточки (почта)";
    MailBoxCellObjectFeature() { DestroyAfterObjectiveFinished = false; }
};

// Bird house: releases birds, and stays, too. Its record has the same name as that of the mail box, so rules can have
// only one of the two: see RulesSettings::RareElements.

class BirdHouseObjectiveCellObjectData : public CellObjectData<BirdHouseObjectiveCellObjectData> {
public:
    static constexpr std::string_view Name = "Bird", Guid = "43A35BA5-C88A-4236-B020-C065669C4DF4";
};
class BirdHouseObjectiveCellObjectFeature
    : public AutoObjectiveCellObjectFeature<BirdHouseObjectiveCellObjectFeature, BirdHouseObjectiveCellObjectData> {
public:
    static constexpr std::string_view Guid = "32AE6905-A4B3-4112-B07A-2F6AA93F6AB2";
};

class BirdHouseCellObjectData : public BirdHouseData<BirdHouseCellObjectData> {
public:
    static constexpr std::string_view Name = MailBoxCellObjectData::Name, Guid = "4216BD01-C448-4D36-B782-AE73097A1988";
    using BirdHouseData::BirdHouseData;
};
class BirdHouseCellObjectFeature
    : public BirdHouseFeature<BirdHouseCellObjectFeature, BirdHouseCellObjectData, BirdHouseObjectiveCellObjectData> {
public:
    static constexpr std::string_view Guid = "8A71C3EC-127C-43A0-831E-179ADC9066F5", EditorHint = "Скворечник";
    BirdHouseCellObjectFeature() { DestroyAfterObjectiveFinished = false; }
};

// Safe: releases cups, and is destroyed when the goal is reached

class CupInSafeObjectiveCellObjectData : public CellObjectData<CupInSafeObjectiveCellObjectData> {
public:
    static constexpr std::string_view Name = "Cup", Guid = "C803D172-9D59-4A2A-B691-E22822A1D95B";
};
class CupInSafeObjectiveCellObjectFeature
    : public AutoObjectiveCellObjectFeature<CupInSafeObjectiveCellObjectFeature, CupInSafeObjectiveCellObjectData> {
public:
    static constexpr std::string_view Guid = "0FD435E9-9430-41D7-A42F-8CF3B394C71C";
};

class CupInSafeCellObjectData : public BirdHouseData<CupInSafeCellObjectData> {
public:
    static constexpr std::string_view Name = "CupInSafe", Guid = "F144DCAB-3297-45C4-8E5D-11DDDCB9655D";
    using BirdHouseData::BirdHouseData;
};
class CupInSafeCellObjectFeature
    : public BirdHouseFeature<CupInSafeCellObjectFeature, CupInSafeCellObjectData, CupInSafeObjectiveCellObjectData> {
public:
    static constexpr std::string_view Guid = "0F82FD31-78E1-4B1F-A647-43B13FB2DDC1",
                                      EditorHint = "Сейф с кубком (банка с печеньем)";
};

} // namespace Puzzle::Match3
