#pragma once

#include "app/conditions/ConditionsChecker.h"
#include "app/time/CheckedTime.h"

namespace Dodi {

class Currencies;
class LivesManager;

/// Returns the variables that conditions can use. Other parts of the game add more.
ConditionVariables PlayerVariables(const CheckedTime& now, const LivesManager& lives);

/// Adds variables for what the player has paid: "MaxPurchase", "Period1_14DaysMaxPurchase" and the like. Prices are
/// price tiers.
void AddPurchaseVariables(ConditionVariables& variables, const CheckedTime& now);

/// Adds "IsFirstSession" and "LastSessionEndDeltaDays".
void AddSessionVariables(ConditionVariables& variables, const CheckedTime& now);

} // namespace Dodi
