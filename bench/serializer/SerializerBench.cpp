/*
 * Times loading, saving, hashing and copying of serializable objects, mostly with one large level.
 * It also replaces the global allocation functions of the program with counting ones, from which
 * the copy benchmark derives its allocations per iteration.
 */
#include "serializer/BinaryBackend.h"
#include "serializer/HierarchicalSerializer.h"
#include "tests/serializer/TestData.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <new>

using namespace TestData;

namespace {

std::int64_t allocations = 0;

/// A level whose file has 100 KB.
std::shared_ptr<Level> LargeLevel() {
    auto level = MakeLevel();
    // Odd numbers get a box with a chip and even ones an empty box, so that both filled and null
    // fields are covered.
    for (int i = 0; i < 6500; ++i) level->pieces.push_back(i % 2 ? MakeBox(MakeChip(i)) : MakeBox(nullptr));
    return level;
}

void Write(BinaryWriter& writer, const IDataStruct& object) {
    // The writer is reused by SaveLevel, so the bytes of the previous run must go first.
    writer.Clear();
    HierarchicalSerializer(writer).AddObject(object);
}

} // namespace

// Replacements of the global operators must stay outside of any namespace. Memory comes from
// malloc here, so both forms of delete below have to return it with free.
void* operator new(std::size_t size) {
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }

static void LoadLevel(benchmark::State& state) {
    BinaryWriter writer;
    Write(writer, *LargeLevel());
    const DataClasses classes = AllClasses();
    for (auto _ : state) {
        BinaryReader reader(writer.Bytes());
        std::shared_ptr<Level> level;
        HierarchicalDeserializer(reader, classes).AddClass(level);
        state.PauseTiming();
        // The level is released while the timer is paused, so that only loading is measured.
        level.reset();
        state.ResumeTiming();
    }
    state.SetBytesProcessed(state.iterations() * writer.Bytes().size());
    state.counters["size"] = writer.Bytes().size();
}
BENCHMARK(LoadLevel)->Unit(benchmark::kMicrosecond);

static void SaveLevel(benchmark::State& state) {
    const auto level = LargeLevel();
    BinaryWriter writer;
    for (auto _ : state) Write(writer, *level);
    state.SetBytesProcessed(state.iterations() * writer.Bytes().size());
}
BENCHMARK(SaveLevel)->Unit(benchmark::kMicrosecond);

static void HashLevel(benchmark::State& state) {
    const auto level = LargeLevel();
    for (auto _ : state) benchmark::DoNotOptimize(Hash(*level));
}
BENCHMARK(HashLevel)->Unit(benchmark::kMicrosecond);

/// Copies a record with one field that holds an object. Two of the allocations belong to the objects themselves.
static void CopyRecord(benchmark::State& state) {
    const auto box = MakeBox(MakeChip(3));
    // Taken after the box is made, so that its own allocations don't count.
    const auto before = allocations;
    for (auto _ : state) benchmark::DoNotOptimize(CopyClass(*box));
    state.counters["allocations"] = double(allocations - before) / state.iterations();
}
BENCHMARK(CopyRecord);
