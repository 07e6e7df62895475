#pragma once

#include "merge/rules/Addons.h"

namespace MergeGame {

/// Ability to create other items when the item is tapped, for energy.
class GeneratorAddon : public Addon {
public:
    /// Inactive: recharging. ForceDisabled: a tutorial or a blocker over the item prevents its use.
    enum class State : std::uint8_t { Active, Inactive, ForceDisabled };

    GeneratorAddon(ObjectLogic& parent, const GeneratorConfig& config)
        : Addon(parent, config), generatorConfig(config) {}

    void OnClick() final;
    virtual State GetState() const { return isDisabled ? State::ForceDisabled : State::Active; }
    const GeneratorConfig& Settings() const { return generatorConfig; }

    // For tutorials: change the created items for a while, or disable the generator. Not saved. Some kinds ignore these
    // calls.
    void OverrideWeights(std::vector<ObjectWeights> list) {
        if (CanOverrideWeights()) overridingWeights = std::move(list);
    }
    void ResetWeights() { overridingWeights.clear(); }
    void DisableSpawner() { isDisabled = CanBeDisabled(); }
    void ResetDisabling() {
        if (std::exchange(isDisabled, false)) OnEnabled();
    }

protected:
    /// Called for each tap. Returns whether it can create items; if not, raises Refused.
    virtual bool PrepareForTap() { return true; }
    /// Counts a created item. Returns true if it was the last one for now: the generator then recharges, disappears or
    /// changes its stage.
    virtual bool CountCreated() = 0;
    /// If true, taps without enough energy are ignored while energy still flies to the player.
    virtual bool WaitsForEnergy() const { return false; }
    bool IsDisabled() const { return isDisabled; }
    virtual bool CanBeDisabled() const { return true; }
    /// Whether OverrideWeights() has an effect.
    virtual bool CanOverrideWeights() const { return CanBeDisabled(); }
    /// Called when a tutorial allows the generator again.
    virtual void OnEnabled() {}
    void UseUp() { Board().DeleteObject(ParentObject, {Departure::Kind::UsedUp}); }

private:
    const ObjectWeights* ChooseItem() const;

    const GeneratorConfig& generatorConfig;
    std::vector<ObjectWeights> overridingWeights;
    bool isDisabled = false;
};

/// Generator that needs time to recharge. A recharge ends at a fixed time, so it goes on while the game is closed.
class TimedGeneratorAddon : public GeneratorAddon {
public:
    TimedGeneratorAddon(ObjectLogic& parent, const TimedGeneratorConfig& config)
        : GeneratorAddon(parent, config), timedConfig(config) {}

    State GetState() const override;
    bool CooldownActive() const { return CooldownFinishTime() > Board().Now(); }
    virtual Base::DateTime CooldownFinishTime() const = 0;
    const std::string& CooldownDescriptionKey() const { return timedConfig.cooldownDescriptionKey; }
    /// Returns how much of the recharge is over, for the clock on the item: from 0.1 to 1.
    float Progress() const;

    /// Returns the price in coins for ending the recharge now.
    int GetCurrentRechargeCost() const;
    /// Ends the recharge for coins. Returns false if there is none, or not enough coins.
    bool Recharge();
    /// Shortens the recharge. Returns false if there is none.
    bool AccelerateCharge(int seconds);

    void Tick() override;

protected:
    /// Returns the length of a whole recharge.
    virtual int CooldownSeconds() const = 0;
    /// Returns the length of the longest recharge that may be under way.
    virtual int MaxCooldownSeconds() const { return CooldownSeconds(); }
    virtual int Price() const { return timedConfig.fullChargeCost; }
    /// True if the present charge is used up. Otherwise there is no recharge.
    virtual bool IsChargeUsedUp() const { return true; }
    virtual void SetCooldownFinishTime(Base::DateTime time) = 0;
    /// Called when the recharge has ended, maybe while the game was closed.
    virtual void CooldownEnded() = 0;

    bool PrepareForTap() override;
    /// Corrects the end of the recharge and other saved times if the clock has been changed since they were set. Not
    /// called while the generator is frozen.
    virtual void CorrectTimes();
    void BeginCooldownSilently();
    /// Begins a recharge and raises Changed.
    void BeginCooldown();
    /// Called for each created item. Begins a recharge if the charge is used up, and removes the generator after its
    /// last item. Returns false if the charge goes on.
    bool EndChargeIfUsedUp(bool isLastItem);
    /// True while a blocker over the item keeps the generator from recharging.
    bool IsFrozen() const { return CooldownFinishTime() == Base::DateTime::Latest; }
    Base::DateTime NowPlus(int seconds) const { return Board().Now() + Base::TimeSpan::FromSeconds(seconds); }

    bool isCoolingDown = false; // until CooldownEnded() is called

private:
    const TimedGeneratorConfig& timedConfig;
};

/// Timed generator whose saved record holds the end of the recharge.
template <class Config, class Data>
class TimedWith : public AddonWith<TimedGeneratorAddon, Config, Data> {
public:
    using AddonWith<TimedGeneratorAddon, Config, Data>::AddonWith;
    Base::DateTime CooldownFinishTime() const override { return this->data.CooldownFinishTime; }

protected:
    void SetCooldownFinishTime(Base::DateTime time) override { this->data.CooldownFinishTime = time; }
    void Started() override { SetCooldownFinishTime(this->Board().Now()); }
    void Restored() override {
        if (!this->IsFrozen()) this->CorrectTimes();
        this->isCoolingDown = this->CooldownActive();
    }
};

class SpawnerAddon final : public AddonWith<GeneratorAddon, SpawnerAddonConfig, SpawnerAddonData> {
public:
    using AddonWith::AddonWith;

protected:
    bool CountCreated() override;
};

/// Base class of generators that need some time before they are ready.
template <class Config, class Data>
class DelayedGenerator : public TimedWith<Config, Data> {
public:
    using TimedWith<Config, Data>::TimedWith;

protected:
    int CooldownSeconds() const override { return this->config.delayInSecondsBeforeSpawn; }
    void Started() override { this->BeginCooldownSilently(); }
    void Restored() override {
        TimedWith<Config, Data>::Restored();
        if (!this->CooldownActive()) MarkReady(); // the wait may have ended while the game was closed
    }
    void CooldownEnded() override {
        this->data.SpawnedCount = 0;
        MarkReady();
    }
    bool CountCreated() override {
        if (++this->data.SpawnedCount < this->config.maxSpawnCount) return false;
        OnUsedUp();
        return true;
    }
    virtual void OnUsedUp() = 0;

private:
    /// Without a date, the wait can't begin again when the device's clock changes.
    void MarkReady() { this->SetCooldownFinishTime(Base::DateTime::Never); }
};

class DelayedSpawnerAddon final : public DelayedGenerator<DelayedSpawnerAddonConfig, DelayedSpawnerAddonData> {
public:
    using DelayedGenerator::DelayedGenerator;
    void Freeze() override { SetCooldownFinishTime(Base::DateTime::Latest); }
    void Unfreeze() override { BeginCooldown(); }

protected:
    void OnUsedUp() override { UseUp(); }
    bool CanBeDisabled() const override { return false; }
};

class SpawnerMultiMergeableAddon final
    : public DelayedGenerator<SpawnerMultiMergeableAddonConfig, SpawnerMultiMergeableAddonData> {
public:
    using DelayedGenerator::DelayedGenerator;

protected:
    void OnUsedUp() override { Board().UpdateObjectStage(ParentObject, 0, ItemChange::Transformed); }
};

class RechargeableSpawnerAddon final : public TimedWith<SpawnerRechargeableAddonConfig, RechargeableSpawnerAddonData> {
public:
    using TimedWith::TimedWith;

    /// Returns the number of items of the present charge.
    int MaxSpawnCount() const;

protected:
    int CooldownSeconds() const override { return config.GetStagesChargeData(data.CurrentStageDataIndex).cooldown; }
    int MaxCooldownSeconds() const override;
    void CorrectTimes() override;
    int Price() const override { return config.GetStagesChargeData(data.CurrentStageDataIndex).rechargeCost; }
    bool IsChargeUsedUp() const override { return data.SpawnIteration > 0 && data.SpawnedInCurrentIterationCount == 0; }
    void Started() override;
    void Restored() override;
    void CooldownEnded() override;
    bool CountCreated() override;
    bool WaitsForEnergy() const override { return true; }
};

class RechargeableSpawnerLimitedAddon final
    : public TimedWith<SpawnerRechargeableLimitedAddonConfig, RechargeableSpawnerLimitedAddonData> {
public:
    using TimedWith::TimedWith;

protected:
    int CooldownSeconds() const override { return config.coolDownTimeInSeconds; }
    bool IsChargeUsedUp() const override { return data.SpawnedCountCurIteration >= config.maxSpawnCount; }
    void Restored() override;
    void CooldownEnded() override { data.SpawnedCountCurIteration = 0; }
    bool CountCreated() override;
    bool CanBeDisabled() const override { return false; }
};

class RechargeableSpawnerLimitedAccumulativeAddon final
    : public TimedWith<SpawnerRechargeableLimitedAccumulativeAddonConfig,
                       RechargeableSpawnerLimitedAccumulativeAddonData> {
public:
    using TimedWith::TimedWith;

    /// True if the present charge has grown.
    bool IsAccumulated() const { return data.IsAccumulated; }
    void SetAccumulated(bool value) { data.IsAccumulated = value; }
    /// True if the present charge can still grow: nothing was taken from it, and it hasn't grown yet.
    bool CouldBeAccumulated() const { return data.SpawnedCountCurIteration == 0 && !data.IsAccumulated; }
    Base::DateTime AccumulationFinishTime() const { return data.AccumulationFinishTime; }
    void SetAccumulationFinishTime(Base::DateTime value) { data.AccumulationFinishTime = value; }

    void Tick() override;
    void Freeze() override;
    void Unfreeze() override;

protected:
    int CooldownSeconds() const override { return config.coolDownTimeInSeconds; }
    bool IsChargeUsedUp() const override { return data.SpawnedCountCurIteration >= MaxSpawnCount(); }
    void CorrectTimes() override;
    void Started() override;
    void Restored() override;
    void CooldownEnded() override;
    bool CountCreated() override;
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

    /// Returns how many times the present charge has grown.
    int CurrentStage() const { return data.CurrentStage; }
    void SetCurrentStage(int value) { data.CurrentStage = value; }

    void Tick() override;
    void Freeze() override { SetCooldownFinishTime(Base::DateTime::Latest); }
    void Unfreeze() override { SetCooldownFinishTime(Board().Now()); }

protected:
    int CooldownSeconds() const override { return config.coolDownTimeInSeconds; }
    /// A charge without a size is never used up.
    bool IsChargeUsedUp() const override { return MaxSpawnCount() > 0 && data.SpawnedCount >= MaxSpawnCount(); }
    void Restored() override;
    void CooldownEnded() override { data.CurrentStage = data.SpawnedCount = 0; }
    bool CountCreated() override;
    bool CanOverrideWeights() const override { return false; }
    /// Shows the recharge again if it isn't over yet.
    void OnEnabled() override {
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
