#pragma once

#include "base/DateTime.h"
#include "base/EnumNames.h"

#include <ostream>

// Lets failed assertions print times and enum values as text instead of bytes.
namespace Base {

inline void PrintTo(const DateTime& time, std::ostream* out) { *out << time.ToText(); }
inline void PrintTo(const TimeSpan& time, std::ostream* out) { *out << time.ToText(); }

template <class Enum>
requires requires(Enum value) { EnumNamesOf(value); }
void PrintTo(const Enum& value, std::ostream* out) { *out << NameOf(value); }

} // namespace Base

// PrintTo is found by argument-dependent lookup, so each namespace that has enums needs it.
namespace Dodi {
using Base::PrintTo;
}
namespace Engine {
using Base::PrintTo;
}
namespace MergeGame {
using Base::PrintTo;
}
namespace Puzzle {
using Base::PrintTo;
namespace Match3 {
using Base::PrintTo;
}
} // namespace Puzzle
namespace QuonMinigames {
using Base::PrintTo;
namespace Potter {
using Base::PrintTo;
}
} // namespace QuonMinigames
