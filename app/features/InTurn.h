#pragma once

#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "engine/time/Ask.h"
#include "engine/time/RoutineOf.h"

#include <algorithm>
#include <functional>

namespace Dodi {

inline int PriorityOf(const IPrioritized& feature) { return feature.GetPriority(); }
inline int PriorityOf(const IPrioritizedAfterLevel& feature) { return feature.GetPriority(AfterLevel()); }

/// Returns the active features with this interface, the highest priority first.
template <class Handler>
std::vector<Handler*> ByPriority(const FeaturesManager& features) {
    auto handlers = features.GetActiveFeatures<Handler>();
    std::ranges::stable_sort(handlers, std::greater(), [](auto* feature) { return PriorityOf(*feature); });
    return handlers;
}

/// Calls `show` for one feature after the other, until `maxShown` of them have shown something. Returns false if one of
/// them has ended the chain. A feature that throws doesn't stop the others. `onResult` is called with the result of
/// each, and the next one waits until it is over.
template <class Handler, class Show>
Engine::RoutineOf<bool> InTurn(std::vector<Handler*> features, int maxShown, Show show,
                               std::function<Engine::Routine(Handler&, Shown)> onResult = {}) {
    for (int shown = 0; auto* feature : features) {
        if (shown >= maxShown) break;
        const auto result = co_await Engine::Ask<Shown>([&](auto onShown) {
            Engine::Guarded("a feature that was called by InTurn()",
                            [&] { show(*feature, Engine::Completion<Shown>(onShown, Shown::Nothing)); });
        });
        if (onResult) co_await onResult(*feature, result.value_or(Shown::Nothing));
        if (result == Shown::EndsTheChain) co_return false;
        shown += result == Shown::Something;
    }
    co_return true;
}

/// Turns a step without a result into a `show` function: `InTurn(steps, count,
/// AsTurn(&IMatch3FinalExtraStepsHandler::CheckExtraStep))`. Each step counts as one that has shown something.
template <class Handler>
auto AsTurn(void (Handler::*step)(Engine::Completion<>)) {
    return [step](Handler& feature, Engine::Completion<Shown> done) {
        (feature.*step)(Engine::Completion<>([done] { done(Shown::Something); }));
    };
}

} // namespace Dodi
