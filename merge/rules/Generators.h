#pragma once

#include "merge/rules/Addons.h"

namespace MergeGame {

/// An item that gives others when it is tapped, for energy.
class GeneratorAddon : public Addon {
public:
    enum class State : std::uint8_t { Active, Inactive, ForceDisabled };

    GeneratorAddon(ObjectLogic& parent, const GeneratorConfig& config) : Addon(parent, config), generator(config) {}

    void OnClick() final;
    virtual State GetState() const { return isDisabled ? State::ForceDisabled : State::Active; }
    const GeneratorConfig& Settings() const { return generator; }

    // For tutorials, and never saved: other items than usual, or none at all. Some kinds don't heed them.
    void OverrideWeights(std::vector<ObjectWeights> list) {
        if (HeedsWeights()) overriding = std::move(list);
    }
    void ResetWeights() { overriding.clear(); }
    void DisableSpawner() { isDisabled = CanBeDisabled(); }
    void ResetDisabling() {
        if (std::exchange(isDisabled, false)) GivesAgain();
    }

protected:
    virtual bool IsReady() { return true; }
    /// Counts an item that it has just given. True when there is no more for now.
    virtual bool IsLast() = 0;
    /// It says nothing of missing energy while some is on its way to the player.
    virtual bool WaitsForEnergy() const { return false; }
    bool IsDisabled() const { return isDisabled; }
    virtual bool CanBeDisabled() const { return true; }
    virtual bool HeedsWeights() const { return CanBeDisabled(); }
    virtual void GivesAgain() {}
    void UseUp() { Board().DeleteObject(ParentObject, {Departure::Way::UsedUp}); }

private:
    const ObjectWeights* Choose() const;

    const GeneratorConfig& generator;
    std::vector<ObjectWeights> overriding;
    bool isDisabled = false;
};

/// A generator that rests at times. Rests end at a date, so they go on while the game is closed.
class TimedGeneratorAddon : public GeneratorAddon {
public:
    TimedGeneratorAddon(ObjectLogic& parent, const TimedGeneratorConfig& config)
        : GeneratorAddon(parent, config), timed(config) {}

    State GetState() const override;
    bool CooldownActive() const { return CooldownFinishTime() > Board().Now(); }
    virtual Base::DateTime CooldownFinishTime() const = 0;
    const std::string& CooldownDescriptionKey() const { return timed.cooldownDescriptionKey; }
    /// How much of the rest is over, as its clock shows it: from 0.1 to 1.
    float Progress() const;

    /// Coins that it costs to end the rest now.
    int GetCurrentRechargeCost() const;
    /// False when there are not enough coins.
    bool Recharge();
    /// False when it does not rest.
    bool AccelerateCharge(int seconds);

    void Tick() override;

protected:
    /// Of a whole rest.
    virtual int Seconds() const = 0;
    /// Of the longest one that it may have begun.
    virtual int MostSeconds() const { return Seconds(); }
    virtual int Price() const { return timed.fullChargeCost; }
    /// Who has something left to give doesn't rest.
    virtual bool HasGivenAll() const { return true; }
    virtual void SetCooldownFinishTime(Base::DateTime time) = 0;
    /// The rest is over, perhaps while nobody was looking.
    virtual void CooldownEnded() = 0;

    bool IsReady() override;
    void BeginRest();
    /// And everybody sees it.
    void Rest();
    bool IsFrozen() const { return CooldownFinishTime() == Base::DateTime::Latest; }
    Base::DateTime In(int seconds) const { return Board().Now() + Base::TimeSpan::FromSeconds(seconds); }

    bool isResting = false;

private:
    const TimedGeneratorConfig& timed;
};

/// The record of a timed generator holds the end of its rest.
template <class Config, class Data>
class TimedWith : public AddonWith<TimedGeneratorAddon, Config, Data> {
public:
    using AddonWith<TimedGeneratorAddon, Config, Data>::AddonWith;
    Base::DateTime CooldownFinishTime() const override { return this->data.CooldownFinishTime; }

protected:
    void SetCooldownFinishTime(Base::DateTime time) override { this->data.CooldownFinishTime = time; }
    void Started() override { SetCooldownFinishTime(this->Board().Now()); }
    void Restored() override {
        // No rest is longer than a whole one, but the player may have set his clock back.
        const Base::DateTime latest = this->In(this->HasGivenAll() ? this->MostSeconds() : 0);
        if (!this->IsFrozen() && CooldownFinishTime() > latest) SetCooldownFinishTime(latest);
        this->isResting = this->CooldownActive();
    }
};

class SpawnerAddon final : public AddonWith<GeneratorAddon, SpawnerAddonConfig, SpawnerAddonData> {
public:
    using AddonWith::AddonWith;

protected:
    bool IsLast() override;
};

/// Both kinds that need some time first.
template <class Config, class Data>
class StartingLate : public TimedWith<Config, Data> {
public:
    using TimedWith<Config, Data>::TimedWith;

protected:
    int Seconds() const override { return this->config.delayInSecondsBeforeSpawn; }
    void Started() override { this->BeginRest(); }
    void CooldownEnded() override { this->data.SpawnedCount = 0; }
    bool IsLast() override {
        if (++this->data.SpawnedCount < this->config.maxSpawnCount) return false;
        AllGiven();
        return true;
    }
    virtual void AllGiven() = 0;
};

class DelayedSpawnerAddon final : public StartingLate<DelayedSpawnerAddonConfig, DelayedSpawnerAddonData> {
public:
    using StartingLate::StartingLate;
    void Freeze() override { SetCooldownFinishTime(Base::DateTime::Latest); }
    void Unfreeze() override { Rest(); }

protected:
    void AllGiven() override { UseUp(); }
    bool CanBeDisabled() const override { return false; }
};

class SpawnerMultiMergeableAddon final
    : public StartingLate<SpawnerMultiMergeableAddonConfig, SpawnerMultiMergeableAddonData> {
public:
    using StartingLate::StartingLate;

protected:
    void AllGiven() override { Board().UpdateObjectStage(ParentObject, 0, ItemChange::Transformed); }
};

class RechargeableSpawnerAddon final : public TimedWith<SpawnerRechargeableAddonConfig, RechargeableSpawnerAddonData> {
public:
    using TimedWith::TimedWith;

    /// Of the present charge.
    int MaxSpawnCount() const;

protected:
    int Seconds() const override { return config.GetStagesChargeData(data.CurrentStageDataIndex).cooldown; }
    int MostSeconds() const override;
    int Price() const override { return config.GetStagesChargeData(data.CurrentStageDataIndex).rechargeCost; }
    bool HasGivenAll() const override { return data.SpawnIteration > 0 && data.SpawnedInCurrentIterationCount == 0; }
    void Started() override;
    void Restored() override;
    void CooldownEnded() override;
    bool IsLast() override;
    bool WaitsForEnergy() const override { return true; }
};

class RechargeableSpawnerLimitedAddon final
    : public TimedWith<SpawnerRechargeableLimitedAddonConfig, RechargeableSpawnerLimitedAddonData> {
public:
    using TimedWith::TimedWith;

protected:
    int Seconds() const override { return config.coolDownTimeInSeconds; }
    bool HasGivenAll() const override { return data.SpawnedCountCurIteration >= config.maxSpawnCount; }
    void Restored() override;
    void CooldownEnded() override { data.SpawnedCountCurIteration = 0; }
    bool IsLast() override;
    bool CanBeDisabled() const override { return false; }
};

class RechargeableSpawnerLimitedAccumulativeAddon final
    : public TimedWith<SpawnerRechargeableLimitedAccumulativeAddonConfig,
                       RechargeableSpawnerLimitedAccumulativeAddonData> {
public:
    using TimedWith::TimedWith;

    /// The present charge is a large one.
    bool IsAccumulated() const { return data.IsAccumulated; }
    void SetAccumulated(bool value) { data.IsAccumulated = value; }
    /// Nothing was taken from it, and it hasn't grown yet.
    bool CouldBeAccumulated() const { return data.SpawnedCountCurIteration == 0 && !data.IsAccumulated; }
    Base::DateTime AccumulationFinishTime() const { return data.AccumulationFinishTime; }
    void SetAccumulationFinishTime(Base::DateTime value) { data.AccumulationFinishTime = value; }

    void Tick() override;
    void Freeze() override;
    void Unfreeze() override;

protected:
    int Seconds() const override { return config.coolDownTimeInSeconds; }
    bool HasGivenAll() const override { return data.SpawnedCountCurIteration >= MaxSpawnCount(); }
    void Started() override;
    void Restored() override;
    void CooldownEnded() override;
    bool IsLast() override;
    bool CanBeDisabled() const override { return false; }

private:
    using StageInfo = SpawnerRechargeableLimitedAccumulativeAddonConfig::StageInfo;
    const StageInfo& Stage() const;
    int MaxSpawnCount() const { return data.IsAccumulated ? Stage().AccumulatedSpawnCount : Stage().BaseSpawnCount; }
};

class RechargeableSpawnerAccumulativeAddon final
    : public TimedWith<SpawnerRechargeableAccumulativeAddonConfig, RechargeableSpawnerAccumulativeAddonData> {
public:
    using TimedWith::TimedWith;

    /// How far the present charge has grown.
    int CurrentStage() const { return data.CurrentStage; }
    void SetCurrentStage(int value) { data.CurrentStage = value; }

    void Tick() override;
    void Freeze() override { SetCooldownFinishTime(Base::DateTime::Latest); }
    void Unfreeze() override { SetCooldownFinishTime(Board().Now()); }

protected:
    int Seconds() const override { return config.coolDownTimeInSeconds; }
    /// Without a size a charge has no end.
    bool HasGivenAll() const override { return MaxSpawnCount() > 0 && data.SpawnedCount >= MaxSpawnCount(); }
    void Restored() override;
    void CooldownEnded() override { data.CurrentStage = data.SpawnedCount = 0; }
    bool IsLast() override;
    bool HeedsWeights() const override { return false; }
    /// Unless it still rests.
    void GivesAgain() override {
        if (CooldownActive()) Board().Changed.Raise(ParentObject, ItemChange::CooldownStarted);
    }

private:
    void Grow();
    int MaxSpawnCount() const;
};

class RechargeAcceleratorAddon final
    : public AddonWith<Addon, RechargeAcceleratorAddonConfig, RechargeAcceleratorAddonData> {
public:
    using AddonWith::AddonWith;
    void OnClick() override;
};

} // namespace MergeGame
