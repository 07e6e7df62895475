/*
 * Times the service provider in two cases: fetching a lone singleton from a provider that also
 * knows 50 scoped services, and resolving a chain of 50 dependent services in a new scope.
 */
#include "spare/sdk/services/ServiceProvider.h"

#include <benchmark/benchmark.h>

using namespace Modules::General;

namespace {

template <int n>
struct IService {
    virtual ~IService() = default;
};
/// Each service depends on the previous one.
template <int n>
struct Service : IService<n> {
    explicit Service(IService<n - 1>&) {}
};
// Ends the chain: the first service has no predecessor to ask for.
template <>
struct Service<0> : IService<0> {};

template <int... n>
void AddScoped(ServiceProvider& services, std::integer_sequence<int, n...>) {
    (services.AddScopedService<IService<n>, Service<n>>(), ...);
}

void ResolveSingleton(benchmark::State& state) {
    ServiceProvider services;
    AddScoped(services, std::make_integer_sequence<int, 50>());
    struct Lone {};
    services.AddSingletonService<Lone, Lone>();
    for (auto _ : state) benchmark::DoNotOptimize(services.GetService<Lone>());
}
BENCHMARK(ResolveSingleton);

void ResolveScopeOf50(benchmark::State& state) {
    ServiceProvider services;
    AddScoped(services, std::make_integer_sequence<int, 50>());
    // Service 49 needs 48, which needs 47, and so on down to 0, so one request constructs the
    // whole chain. The scope is new in each iteration, so nothing is reused from the one before.
    for (auto _ : state) benchmark::DoNotOptimize(services.CreateScope()->GetService<IService<49>>());
}
BENCHMARK(ResolveScopeOf50)->Unit(benchmark::kMicrosecond);

} // namespace
