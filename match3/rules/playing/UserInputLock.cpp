/*
 * Adds to the digest only whether input is locked, not how many locks exist.
 */
#include "match3/rules/playing/UserInputLock.h"

#include "puzzle/game/StateDigest.h"

namespace Puzzle::Match3 {

void IUserInputLockBoardComponent::AddState(StateDigest& digest) const { digest.Add(IsLocked()); }

} // namespace Puzzle::Match3
