/*
 * Declares the part of a level's interface to the game that deals with boosters. It is meant as a
 * base class: the constructor is protected, and the interface is inherited virtually so that
 * several such parts can share one IBrixMetaGame in a derived class. The public methods come in
 * two similar groups, for boosters chosen before a level and for those used in it, and both rely
 * on the same private templates.
 */
#pragma once

#include "app/economy/BoostersManager.h"
#include "match3/session/BrixMetaGame.h"

namespace Dodi {

class Currencies;
class Match3Progress;

/// Boosters of the player, as levels ask for them: their number, price and icons.
class LevelBoosters : public virtual Puzzle::Match3::IBrixMetaGame {
public:
    using StartBoosters = std::map<StartBoosterType, int>;
    template <class T>
    using LotInfo = Puzzle::Match3::BoosterLot<T>;
    template <class T>
    using PresentInfo = Puzzle::Match3::BoosterPresent<T>;

    int GetStateBoostersNumber(StartBoosterType type) const override;
    LotInfo<StartBoosterType> GetStartBoosterLotInfo(StartBoosterType type) const override;
    // Returns false, and adds nothing, if the booster has no settings or the payment fails.
    bool BuyStartBooster(StartBoosterType type) override;
    Puzzle::Match3::StartBoosterStatus GetStartBoosterStatus(StartBoosterType type) const override;
    /// Always 0: levels give no boosters away.
    PresentInfo<StartBoosterType> GetStartBoosterPresentInfo(StartBoosterType type) const override { return {type, 0}; }
    // This and the other picture methods return null if the booster has no settings or no picture.
    Icon GetStartBoosterIcon(StartBoosterType type, bool isEnabled) const override;
    bool IsStartBoosterSelected(StartBoosterType type) const override;
    void SelectStartBooster(StartBoosterType type, bool isSelected) override;

    int GetInGameBoosterNumber(InGameBoosterType type) const override;
    LotInfo<InGameBoosterType> GetInGameBoosterLotInfo(InGameBoosterType type) const override;
    bool BuyInGameBooster(InGameBoosterType type) override;
    bool IsInGameBoosterAvailable(InGameBoosterType type) const override;
    /// Always 0: levels give no boosters away.
    PresentInfo<InGameBoosterType> GetInGameBoosterPresentInfo(InGameBoosterType type) const override {
        return {type, 0};
    }
    Icon GetInGameBoosterIcon(InGameBoosterType type, bool isEnabled) const override;
    Icon GetInGameBoosterShadow(InGameBoosterType type) const override;
    Icon GetInGameBonusSprite(Puzzle::Match3::InGameBonusType type) const override;

protected:
    // Keeps only references, so the three objects have to outlive this one. Progress is only read,
    // while buying changes the boosters and the currencies.
    LevelBoosters(BoostersManager& boosters, Currencies& currencies, const Match3Progress& progress)
        : boosters(boosters), currencies(currencies), progress(progress) {}

private:
    // Both templates are defined in the source file, which is enough because the methods that use
    // them are there, too.
    template <class Booster>
    LotInfo<Booster> MakeLot(Booster type, bool isForSale) const;
    template <class Booster>
    bool Buy(Booster type);

    BoostersManager& boosters;
    Currencies& currencies;
    const Match3Progress& progress;
};

} // namespace Dodi
