/*
 * Provides small feature classes for tests of storage, search and validation. Layer carries a
 * number by which parameters can be told apart, ChipFeature has a delay to store and a check that
 * fails, and the check of NamelessFeature finds nothing.
 */
#pragma once

#include "puzzle/features/Feature.h"
#include "puzzle/values/Time.h"
#include "puzzle/values/ValueRef.h"

// A parameter and two features for tests. NamelessFeature has no Guid, so it can't be stored.
namespace Puzzle::Kinds {

using namespace OrderedSerializer;

class Layer : public DataClass<Layer, FeatureParameter> {
public:
    static constexpr std::string_view Guid = "5F0E2D52-6A4C-4D6C-9C1A-0B0F5C6E7A01";
    int height = 0;

    Layer() = default;
    explicit Layer(int height) : height(height) {}
    void Serialize(IOrderedSerializer& s) override { s.Add(height); }
};

class ChipFeature : public DataClass<ChipFeature, Feature> {
public:
    static constexpr std::string_view Guid = "5F0E2D52-6A4C-4D6C-9C1A-0B0F5C6E7A03";
    ValueRef<DeltaTime> delay;

    ChipFeature() : DataClass(AnyFeatureType(4, "CellObject"), "Chip") {}
    void Serialize(IOrderedSerializer& s) override {
        // The base class stores its own part, such as the parameters. Without this call they would
        // be lost.
        Feature::Serialize(s);
        s.AddAny(delay);
    }

protected:
    // Throws so that tests can see Validate turn an exception into a problem.
    void CheckGameState(const Game&, ProblemList&) const override { throw std::runtime_error("broken check"); }
};

class NamelessFeature : public DataClass<NamelessFeature, Feature> {
public:
    NamelessFeature() : DataClass(AnyFeatureType(1), "Nameless") {}

protected:
    void CheckGameState(const Game&, ProblemList&) const override {}
};

} // namespace Puzzle::Kinds
