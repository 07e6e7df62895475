#pragma once

#include "engine/content/Config.h"
#include "minigames/sculpting/SculptureConfigPiece.h"

namespace QuonMinigames::DigIt {

/// Piece of a broken stone: a convex body with flat faces.
struct StoneConfigPiece {
    /// Values of `neighbour` if there isn't exactly one piece behind a face: none, or several of `NeighbourIndices`.
    static constexpr int Outside = -1, Inside = -2;
    struct Face {
        std::vector<Base::Vector3> corners; // in order around the face
        Base::Vector3 normal;
        int neighbour = Outside;

        /// Sorts the corners of a convex face, and removes duplicates.
        void PutInOrder();
        void Describe(Base::Fields& f) { FIELDS(f, corners, normal, neighbour); }
    };

    Base::Vector3 Position; // average of its corners
    std::vector<Face> faces;
    std::vector<int> NeighbourIndices; // pieces that touch this one
    int group = 0;
    /// True: the piece counts for the progress of its group.
    bool isCounted = true;
    bool touchesSculpture = false, isRemoved = false;

    void UpdatePosition();
    void Describe(Base::Fields& f) { FIELDS(f, Position, faces, NeighbourIndices, group, isCounted, touchesSculpture); }
};

/// Settings of a generated stone.
struct StoneShape {
    int pieceCount = 190;
    /// Approximate thickness of the stone around the figure.
    float margin = 0.13f;
    std::uint32_t seed = 1;

    void Describe(Base::Fields& f) {
        f("pieceCount", pieceCount, {.atLeast = 1, .atMost = 1000})("margin", margin, {.atLeast = 0})("seed", seed);
    }
};

/// Boulder around a figure, which breaks into pieces.
class StoneConfig final : public Engine::Config {
public:
    SculptureConfigPiece abstractSculpture;

    StoneConfig() = default;
    /// Creates a modelled stone.
    explicit StoneConfig(std::vector<StoneConfigPiece> pieces);
    /// Generates a random stone around the points of a figure. `groupHeights`: lowest height of each group of pieces,
    /// from the top down, as a fraction of the stone's height.
    StoneConfig(const std::vector<Base::Vector3>& sculpture, const StoneShape& shape,
                const std::vector<float>& groupHeights);

    const std::vector<StoneConfigPiece>& Pieces() const { return pieces; }
    float Height() const { return height; }
    /// Assigns all pieces within `region` to a group.
    void SetGroup(const Figure& region, int group);
    /// CountOfGroup() returns how many pieces count for the progress of a group, RemainingOfGroup() how many of these
    /// are still there.
    int CountOfGroup(int group) const;
    int RemainingOfGroup(int group) const;

    /// Returns true if a face is visible: it is on the outside, or what was behind it is gone.
    bool IsVisible(const StoneConfigPiece& piece, const StoneConfigPiece::Face& face) const;
    void RemoveStoneConfigPiece(int index) { pieces.at(std::size_t(index)).isRemoved = true; }
    /// Returns the pieces that no chain of other pieces connects with the figure.
    std::vector<int> GetNotConnectedPiecesIndices() const;
    /// Returns where a ray first hits the remaining stone.
    std::optional<Base::Vector3> Hit(const Engine::Ray& ray) const;

    Base::Result<> Check() const override;
    void Describe(Base::Fields& f) override { FIELDS(f, pieces, abstractSculpture, height); }

private:
    std::vector<StoneConfigPiece> pieces;
    float height = 0;
};

} // namespace QuonMinigames::DigIt
