#pragma once

namespace OrderedSerializer {
class AOTGuard;
}

namespace Puzzle::Match3 {

/// For hosts that form their serializers at run time: those for the values of levels are prepared, too.
void RegisterTypes(OrderedSerializer::AOTGuard& guard);

} // namespace Puzzle::Match3
