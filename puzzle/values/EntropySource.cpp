/*
 * Spreads a seed over a table of 55 numbers, then makes each draw by subtracting one entry from
 * another and storing the result in place of the first. The ranged overload scales one such draw,
 * or combines two if the range exceeds `Big`, so the bounds decide how far the sequence advances.
 */
#include "puzzle/values/EntropySource.h"

#include "base/Random.h"
#include "puzzle/values/Integers.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <stdexcept>

namespace Puzzle {

namespace {

// Knuth's subtractive generator (Seminumerical Algorithms, 3.6).
constexpr std::int32_t Big = std::numeric_limits<std::int32_t>::max();
constexpr std::int32_t SeedBase = 161'803'398;

} // namespace

EntropySource::EntropySource(std::int32_t seed) {
    const std::int32_t magnitude = std::abs(std::max(seed, -Big)); // the lowest number has no positive counterpart
    std::int32_t last = SeedBase - magnitude, value = 1;
    table[55] = last;
    for (int i = 1; i < 55; ++i) {
        // 21 and 55 have no common factor, so the steps 21, 42, 8, … reach each slot from 1 to 54
        // once.
        auto& slot = table[21 * i % 55];
        slot = value;
        value = WrappingSubtract(last, value);
        if (value < 0) value += Big;
        last = slot;
    }
    for (int round = 0; round < 4; ++round)
        for (int i = 1; i < 56; ++i) {
            table[i] = WrappingSubtract(table[i], table[1 + (i + 30) % 55]);
            if (table[i] < 0) table[i] += Big;
        }
}

EntropySource::EntropySource() : EntropySource(static_cast<std::int32_t>(Base::FreshSeed())) {}

std::int32_t EntropySource::GetRandom() {
    // Both indices run from 1 to 55; the first draw subtracts entry 22 from entry 1.
    if (++next == 56) next = 1;
    if (++partner == 56) partner = 1;
    std::int32_t result = WrappingSubtract(table[next], table[partner]);
    // Without this, the scaled draw could reach `maxValue`.
    if (result == Big) --result;
    if (result < 0) result += Big;
    return table[next] = result;
}

std::int32_t EntropySource::GetRandom(std::int32_t minValue, std::int32_t maxValue) {
    if (minValue > maxValue) throw std::out_of_range("minValue is above maxValue");
    const std::int64_t range = std::int64_t{maxValue} - minValue;
    if (range <= Big)
        return minValue + static_cast<std::int32_t>(GetRandom() * (1.0 / Big) * static_cast<double>(range));

    const std::int32_t magnitude = GetRandom();
    const std::int32_t sign = GetRandom();
    // Shifts a number between -(Big - 1) and Big - 1 up by Big - 1, so the fraction starts at 0
    // and stays below 1.
    const double fraction = ((sign % 2 ? 1.0 : -1.0) * magnitude + (Big - 1.0)) / (2.0 * Big - 1.0);
    return static_cast<std::int32_t>(minValue + static_cast<std::int64_t>(fraction * static_cast<double>(range)));
}

} // namespace Puzzle
