#pragma once

namespace OrderedSerializer {
class AOTGuard;
}

namespace Puzzle::Match3 {

/// Registers the types of values in levels, for hosts that create serializers at run time.
void RegisterTypes(OrderedSerializer::AOTGuard& guard);

} // namespace Puzzle::Match3
