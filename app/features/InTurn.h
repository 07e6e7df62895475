#pragma once

#include "app/features/FeaturesManager.h"
#include "app/features/Hooks.h"
#include "engine/time/Ask.h"
#include "engine/time/RoutineOf.h"

#include <algorithm>
#include <functional>

namespace Dodi {

/// The active ones that can take part in a moment, the highest priority first.
template <class Handler>
std::vector<Handler*> ByPriority(const FeaturesManager& features) {
    auto all = features.GetActiveFeatures<Handler>();
    std::ranges::stable_sort(all, std::greater(), [](auto* feature) { return feature->GetPriority(); });
    return all;
}

/// One feature after the other does what it has to do, until `most` have shown something. The answer is false when one
/// of them has ended the chain. One that fails holds nobody up. `told` learns what each has done.
template <class Handler, class Show>
Engine::RoutineOf<bool> InTurn(std::vector<Handler*> features, int most, Show show,
                               std::function<void(Handler&, Shown)> told = {}) {
    for (int shown = 0; auto* feature : features) {
        if (shown >= most) break;
        const auto result = co_await Engine::Ask<Shown>([&](auto answer) {
            Engine::Guarded("a feature in its turn",
                            [&] { show(*feature, Engine::Completion<Shown>(answer, Shown::Nothing)); });
        });
        if (told) told(*feature, result.value_or(Shown::Nothing));
        if (result == Shown::EndsTheChain) co_return false;
        shown += result == Shown::Something;
    }
    co_return true;
}

/// For steps that only say when they are over: `InTurn(steps, most,
/// AsTurn(&IMatch3FinalExtraStepsHandler::CheckExtraStep))`. Each counts, whatever it does.
template <class Handler>
auto AsTurn(void (Handler::*step)(Engine::Completion<>)) {
    return [step](Handler& feature, Engine::Completion<Shown> done) {
        (feature.*step)(Engine::Completion<>([done] { done(Shown::Something); }));
    };
}

} // namespace Dodi
