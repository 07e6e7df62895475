#pragma once

#include "match3/rules/elements/Color.h"
#include "match3/rules/elements/GameCache.h"
#include "puzzle/locks/LockStack.h"

#include <memory>
#include <vector>

namespace Puzzle::Match3 {

class ColorCounterBoardComponentData : public BoardComponentData<ColorCounterBoardComponentData> {
public:
    static constexpr std::string_view Name = "ColorCounter", Guid = "5E3205AF-FA0D-4777-AFD2-4EBBBE52675F";
};

class ColorCounterBoardComponentFeature;

/// Keeps the pieces of each colour, and locks on colours whose pieces an element is already destroying or repainting.
class IColorCounterBoardComponent : public BoardComponent<ColorCounterBoardComponentData> {
public:
    IColorCounterBoardComponent(const Origin& origin, const ColorCounterBoardComponentFeature& feature);

    const std::vector<Color>& AllColors() const { return allColors; }
    std::vector<Color> AllColorsOnBoard() const;
    int GetColorCount(Color color) const;
    bool IsEmpty() const;

    /// Throws for a colour that is not in AllColors().
    std::vector<ICellObject*> GetObjectsWithColor(Color color) const;

    void LockColor(Color color, std::shared_ptr<const ILock> lock);
    bool IsColorLocked(Color color) const;

    /// Must be called after the colours of pieces have been changed without Recolor().
    void UpdateCaches();

protected:
    void OnInit() override;

private:
    struct Entry {
        CellObjectCache* Objects;
        LockStack Locks;
    };
    const Entry* Find(Color color) const;

    const std::vector<Color>& allColors;
    std::vector<Entry> entries; // one per colour, in the order of `allColors`
    IGameCacheBoardComponent* gameCache = nullptr;
};

class ColorCounterBoardComponentFeature
    : public BoardComponentFeature<ColorCounterBoardComponentFeature, IColorCounterBoardComponent> {
public:
    static constexpr std::string_view Guid = "02C6410A-6CD6-4181-99B4-2C97DC6D3CBD";
    std::vector<Color> AllowedColors, AllColors; // those that designers can use, and all

    std::uint8_t Version() const override { return 1; }
    bool WorkInEditor() const override { return true; }
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override;
};

/// Returns the colours that designers can use in levels.
const std::vector<Color>& AllowedColors(const Game& game);

} // namespace Puzzle::Match3
