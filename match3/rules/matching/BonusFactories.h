/*
 * Declares one factory for each special piece that a match can produce. Each hands a name and a
 * number to the BonusFactory base and overrides Construct(), which makes the data of its piece.
 * The classes have no fields of their own, so what they produce is fixed by their type. The match
 * code calls them through the base class and needs no knowledge of the concrete piece.
 */
#pragma once

#include "match3/rules/matching/MatchPatterns.h"

namespace Puzzle::Match3 {

class ColorLightningBonusFactory : public OrderedSerializer::DataClass<ColorLightningBonusFactory, BonusFactory> {
public:
    static constexpr std::string_view Guid = "4c2e9d1f-dbae-4b19-a556-b6bd55c258ca";
    ColorLightningBonusFactory() : DataClass("ColorLightning", 4) {}
    std::shared_ptr<ICellObjectData> Construct() const override;
};

class ColorlessBombBonusFactory : public OrderedSerializer::DataClass<ColorlessBombBonusFactory, BonusFactory> {
public:
    static constexpr std::string_view Guid = "377b4686-7274-401d-bc60-f72f7b0b7173";
    ColorlessBombBonusFactory() : DataClass("ColorlessBomb", 3) {}
    std::shared_ptr<ICellObjectData> Construct() const override;
};

class VerticalColorlessRocketBonusFactory
    : public OrderedSerializer::DataClass<VerticalColorlessRocketBonusFactory, BonusFactory> {
public:
    static constexpr std::string_view Guid = "f3303d59-58f3-4c6e-b333-2df901049368";
    // Both rocket factories pass the same name and number, so these can't tell the two apart; the
    // Guid and the result of Construct() do.
    VerticalColorlessRocketBonusFactory() : DataClass("ColorlessRocket", 2) {}
    std::shared_ptr<ICellObjectData> Construct() const override;
};

class HorizontalColorlessRocketBonusFactory
    : public OrderedSerializer::DataClass<HorizontalColorlessRocketBonusFactory, BonusFactory> {
public:
    static constexpr std::string_view Guid = "88098b0b-cc8a-4567-80fe-ecd818713cd9";
    HorizontalColorlessRocketBonusFactory() : DataClass("ColorlessRocket", 2) {}
    std::shared_ptr<ICellObjectData> Construct() const override;
};

class ColorlessSeekerBonusFactory : public OrderedSerializer::DataClass<ColorlessSeekerBonusFactory, BonusFactory> {
public:
    static constexpr std::string_view Guid = "5dad111b-c1b1-4900-be76-e96004ecd6bf";
    ColorlessSeekerBonusFactory() : DataClass("ColorlessSeeker", 1) {}
    std::shared_ptr<ICellObjectData> Construct() const override;
};

} // namespace Puzzle::Match3
