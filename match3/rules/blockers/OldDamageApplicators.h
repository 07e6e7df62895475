/*
 * Defines damage applicators that refuse every hit. The shared template holds the whole behaviour,
 * and the classes built on it differ only in their `Guid`, so a change to the template reaches all
 * of them.
 */
#pragma once

#include "match3/rules/elements/DamageApplicators.h"

// Damage applicators that some elements had in old levels. They exist only so that these levels can be read.
namespace Puzzle::Match3 {

// `Self` is the derived class itself, passed on to DamageApplicatorOf so that each applicator is a
// type of its own.
template <class Self>
class OldDamageApplicator : public DamageApplicatorOf<Self> {
public:
    // Both parameters stay unnamed because neither is touched: health keeps its value, and the
    // damage is left as it came in.
    DamageResult Apply(std::int32_t&, Damage&) override { return DamageResult::DamageNotApplied; }
};

class IceDamageApplicator : public OldDamageApplicator<IceDamageApplicator> {
public:
    static constexpr std::string_view Guid = "D0066647-0137-4C77-96B9-208FF16502A5";
};
class ChainDamageApplicator : public OldDamageApplicator<ChainDamageApplicator> {
public:
    static constexpr std::string_view Guid = "0A41C784-AC27-40E1-9325-B336CB7D51A2";
};
class GrassDamageApplicator : public OldDamageApplicator<GrassDamageApplicator> {
public:
    static constexpr std::string_view Guid = "66591EB6-13B0-47C6-8168-4D5933FEB748";
};

class BoxDamageApplicator : public OldDamageApplicator<BoxDamageApplicator> {
public:
    static constexpr std::string_view Guid = "160B3CBB-5A97-4EA7-9184-07D406DDC4BA";
};
class IceCreamDamageApplicator : public OldDamageApplicator<IceCreamDamageApplicator> {
public:
    static constexpr std::string_view Guid = "B922A4E6-7440-4FF7-9016-E41D82F76487";
};
class SculptureDamageApplicator : public OldDamageApplicator<SculptureDamageApplicator> {
public:
    static constexpr std::string_view Guid = "0BE8EDB7-5E25-46C1-B734-F0D6A195CC5E";
};

} // namespace Puzzle::Match3
