/*
 * Keeps one flag per colour on the board and defines the command that switches a flag, so that the
 * set can change during a game. A command carries a colour and a direction, which the component's
 * Process() turns into AddColor() or RemoveColor().
 */
#pragma once

#include "match3/rules/elements/Color.h"
#include "puzzle/game/Features.h"

#include <array>

namespace Puzzle::Match3 {

class ShuffleIgnoreBoardComponentData : public BoardComponentData<ShuffleIgnoreBoardComponentData> {
public:
    static constexpr std::string_view Name = "ShuffleIgnore", Guid = "4F6C1D0A-2B1E-4A57-9E0B-6D0E7C5A8F31";
};

/// Colours whose chips stay in their cells when the board is reshuffled. All functions throw for a colourless `color`.
class IShuffleIgnoreBoardComponent : public BoardComponent<ShuffleIgnoreBoardComponentData> {
public:
    using BoardComponent::BoardComponent;

    // No count is kept: after a colour has been added twice, a single removal clears it.
    void AddColor(Color color) { ignored.at(IndexOf(color)) = true; }
    void RemoveColor(Color color) { ignored.at(IndexOf(color)) = false; }
    bool ContainsColor(Color color) const { return ignored.at(IndexOf(color)); }

    void Process(const ICommand& command);
    void AddState(StateDigest& digest) const override;

private:
    // A negative id becomes a huge index in this cast, so the range check of at() catches it like
    // ids from Color::Count up. With operator[] it would reach outside the array.
    static std::size_t IndexOf(Color color) { return static_cast<std::size_t>(color.ColorId()); }

    std::array<bool, Color::Count> ignored{};
};

class ShuffleIgnoreCommand : public Command<ShuffleIgnoreCommand> {
public:
    static constexpr std::string_view FeatureName = ShuffleIgnoreBoardComponentData::Name,
                                      Guid = "A2D8E9B4-7C35-4E0F-8B16-53F1C9D7E024";
    Match3::Color Color;
    bool IsAdd = false; // false: remove

    ShuffleIgnoreCommand() = default;
    ShuffleIgnoreCommand(Match3::Color color, bool add) : Color(color), IsAdd(add) {}

    // The order of the fields is the stored format.
    void Serialize(OrderedSerializer::IOrderedSerializer& s) override { s.AddAny(Color, IsAdd); }
};

class ShuffleIgnoreBoardComponentFeature
    : public CommandedBoardComponentFeature<ShuffleIgnoreBoardComponentFeature, IShuffleIgnoreBoardComponent> {
public:
    static constexpr std::string_view Guid = "92891B9A-F247-42D2-B3D3-479D38BEE08F";
};

} // namespace Puzzle::Match3
