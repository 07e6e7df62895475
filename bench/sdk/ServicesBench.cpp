/*
 * Measures the lookup of one service while 25 are registered.
 */
#include "sdk/services/ServiceRoot.h"
#include "sdk/services/Services.h"

#include <benchmark/benchmark.h>

using namespace Modules::General;

namespace {

// Each number gives a type of its own, and so a separate service to register.
template <int n>
struct Service {};

template <int... n>
void Add(std::integer_sequence<int, n...>) {
    (Services::GetOrCreateService<Service<n>>(), ...);
}

/// Uses as many services as the game has.
void FindService(benchmark::State& state) {
    ServiceRoot root;
    Add(std::make_integer_sequence<int, 25>());
    for (auto _ : state) benchmark::DoNotOptimize(Services::GetService<Service<0>>());
}
BENCHMARK(FindService);

} // namespace
