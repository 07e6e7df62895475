#pragma once

#include "match3/view/bonuses/BonusPieceView.h"

namespace Puzzle::Match3 {

/// View of a seeker. Stays visible until its helicopter starts. Merges with a second seeker, or takes a bomb or a
/// rocket along as cargo.
class SeekerView final : public BonusPieceView {
public:
    void Describe(Base::Fields& f) override;

protected:
    void OnInit() override;
    void Fuse(const ICellObject& other, bool isFirstRole) override;
    void GoOff() override;
    DeltaTime TimeAfterDeath() const override;

private:
    struct LateEffect {
        Effect effect;
        int delayMs = 0;
        void Describe(Base::Fields& f) { FIELDS(f, effect, delayMs); }
    };
    void PlayLater(const char* id, const LateEffect& late, Base::Vector3 position);
    void MeetSeeker(const ICellObject& other, bool isFirstRole, Base::Vector3 position);

    // --- fields of the template
    LateEffect merge;       // at the seeker's own cell
    LateEffect mergeDouble; // where two seekers meet
    LateEffect mergeCargo;  // where a seeker meets its cargo
    Effect mergeInRow;      // of two seekers in a row; rotated for a column
};

} // namespace Puzzle::Match3
