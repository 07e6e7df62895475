#pragma once

#include "base/Fields.h"
#include "engine/drawing/View.h"

#include <optional>
#include <vector>

namespace QuonMinigames::DigIt {

/// A piece of a broken stone: a body with even faces.
struct StoneConfigPiece {
    /// What lies behind a face, if it is no other piece.
    static constexpr int Outside = -1;
    struct Face {
        std::vector<Base::Vector3> corners; // in order
        Base::Vector3 normal;
        int neighbour = Outside;
    };

    Base::Vector3 Position; // its middle
    std::vector<Face> faces;
    int group = 0;
    bool touchesSculpture = false, isRemoved = false;
};

/// How a stone is broken.
struct StoneShape {
    int pieceCount = 190;
    /// How much stone there is around the figure.
    float margin = 0.13f;
    std::uint32_t seed = 1;

    void Describe(Base::Fields& f) {
        f("pieceCount", pieceCount, {.atLeast = 1, .atMost = 1000})("margin", margin, {.atLeast = 0})("seed", seed);
    }
};

/// A boulder around a figure, which comes off in pieces.
class StoneConfig {
public:
    /// `groupHeights` are the lowest heights of the groups, from the top down, in shares of the whole.
    StoneConfig(const std::vector<Base::Vector3>& sculpture, const StoneShape& shape,
                const std::vector<float>& groupHeights);

    const std::vector<StoneConfigPiece>& Pieces() const { return pieces; }
    float Height() const { return height; }
    void SetGroup(int piece, int group) { pieces.at(std::size_t(piece)).group = group; }
    /// How many there were.
    int CountOfGroup(int group) const;
    int LeftOfGroup(int group) const;

    /// There is nothing behind it any more, or there never was.
    bool IsSeen(const StoneConfigPiece::Face& face) const;
    void RemoveStoneConfigPiece(int index) { pieces.at(std::size_t(index)).isRemoved = true; }
    /// Pieces that nothing holds: no chain of others joins them to the sculpture.
    std::vector<int> GetNotConnectedPiecesIndices() const;
    /// Where a ray first meets what is left.
    std::optional<Base::Vector3> Hit(const Engine::Ray& ray) const;

private:
    std::vector<StoneConfigPiece> pieces;
    float height = 0;
};

} // namespace QuonMinigames::DigIt
