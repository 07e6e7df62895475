#pragma once

#include "app/conditions/ConditionsChecker.h"
#include "app/time/CheckedTime.h"

namespace Dodi {

class Currencies;
class LivesManager;

/// All that conditions may ask about a player. Whoever knows more of him adds it here.
ConditionVariables PlayerVariables(const CheckedTime& now, const LivesManager& lives);

/// What he has paid: "MaxPurchase", "Period1_14DaysMaxPurchase" and the like. Prices are price tiers.
void AddPurchaseVariables(ConditionVariables& variables, const CheckedTime& now);

/// "IsFirstSession" and "LastSessionEndDeltaDays".
void AddSessionVariables(ConditionVariables& variables, const CheckedTime& now);

} // namespace Dodi
