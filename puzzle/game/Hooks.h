#pragma once

#include <type_traits>

namespace Puzzle {

/// Which frequently called functions a class overrides. The others are never called. Overrides must be public.
struct Hooks {
    bool Ticks = false, JudgesSiblings = false, JudgesCells = false;

    /// `Kind` is the base class that declares the functions.
    template <class T, class Kind>
    static constexpr Hooks Of() {
        Hooks hooks;
        if constexpr (requires { &Kind::OnTick; })
            hooks.Ticks = !std::is_same_v<decltype(&T::OnTick), decltype(&Kind::OnTick)>;
        else if constexpr (requires { &Kind::Tick; })
            hooks.Ticks = !std::is_same_v<decltype(&T::Tick), decltype(&Kind::Tick)>;
        if constexpr (requires { &Kind::CanAttachSibling; })
            hooks.JudgesSiblings = !std::is_same_v<decltype(&T::CanAttachSibling), decltype(&Kind::CanAttachSibling)>;
        if constexpr (requires { &Kind::CanBeAttachedTo; })
            hooks.JudgesCells = !std::is_same_v<decltype(&T::CanBeAttachedTo), decltype(&Kind::CanBeAttachedTo)>;
        return hooks;
    }
};

} // namespace Puzzle
