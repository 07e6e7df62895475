#pragma once

#include <type_traits>

namespace Puzzle {

/// Which frequently called functions a class of components or objects overrides, so that the game can skip calls that
/// would do nothing. Overrides must be public.
struct Hooks {
    bool Ticks = false;          // `Tick` of a component, `OnTick` of an object
    bool JudgesSiblings = false; // `CanAttachSibling`
    bool JudgesCells = false;    // `CanBeAttachedTo`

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
