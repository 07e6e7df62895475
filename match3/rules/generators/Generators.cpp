/*
 * Registers the classes of the generators and the bank with the serializer, and defines the words
 * that place such elements in a level. AddGeneratorClasses lists features, commands and a damage
 * applicator; AddGeneratorWords ties each word to a function that reads its arguments from
 * LevelWords and returns a record. The two lists don't match one to one: bank keys and fireballs
 * are registered but have no word here.
 */
#include "match3/rules/composition/ElementWords.h"
#include "match3/rules/composition/Registration.h"
#include "match3/rules/generators/Bank.h"
#include "match3/rules/generators/CandyMachine.h"
#include "match3/rules/generators/CannonChips.h"
#include "match3/rules/generators/ChineseShop.h"
#include "match3/rules/generators/Coins.h"
#include "match3/rules/generators/Fireball.h"
#include "match3/rules/objectives/Tokens.h"
#include "serializer/DataClasses.h"

namespace Puzzle::Match3 {

void AddGeneratorClasses(OrderedSerializer::DataClasses& classes) {
    AddFeatures<CannonChipsCellObjectFeature, CoinCellObjectFeature, CoinMakerCellObjectFeature,
                ChineseShopCellObjectFeature>(classes);
    AddFeatures<CandyCellObjectFeature, CandyMachineCellObjectFeature, CandyInstanceCellObjectFeature,
                CandyMachineConfigurationBoardComponentFeature>(classes);
    AddCommands<OpenBankCommand>(classes);
    AddFeatures<BankCellObjectFeature, BankObjectiveCellObjectFeature, BankDefenseCellObjectFeature,
                BankGateCellObjectFeature, BankFenceCellObjectFeature, BankKeyCellObjectFeature,
                ColorlessFireballCellObjectFeature, FireballSpawnerBoardComponentFeature,
                BankGoalsBoardComponentFeature>(classes);
    classes.Add<BankDamageApplicator>();
}

void AddGeneratorWords(ElementWords& words) {
    // The leading 1 is fixed; a level chooses only the direction.
    words.Add("cannon",
              [](LevelWords& w) { return Record<CannonChipsCellObjectData>(1, w.Direction(Direction::Right)); });
    words.Add("coinmaker",
              [](LevelWords& w) {
                  // C++ does not specify the order in which call arguments are evaluated. The
                  // direction is read in its own statement so that it is always taken before the
                  // number, although the record expects them the other way round.
                  const Direction direction = w.Direction(Direction::Up);
                  return Record<CoinMakerCellObjectData>(w.Number(3), direction);
              },
              {Record<CoinMakerCellObjectData>()});
    words.Add("candymachine", [](LevelWords&) { return Record<CandyMachineCellObjectData>(); });
    words.Add(
        "candy", [](LevelWords& w) { return Record<CandyCellObjectData>(w.Color()); }, CandiesOfAllColors());
    words.Add("shop", [](LevelWords& w) { return Record<ChineseShopCellObjectData>(w.Number(5)); },
              {Record<ChineseShopCellObjectData>()});
    words.Add("vault",
              [](LevelWords& w) {
                  // Declarators are evaluated from left to right, so the numbers are read as
                  // health, keys and then the last argument. Reading them inside the call would
                  // leave that order open.
                  const int health = w.Number(60), keys = w.Number(4);
                  return Record<BankCellObjectData>(health, keys, w.Number(100));
              },
              {Record<BankObjectiveCellObjectData>()});
    words.Add("vaultdefense", [](LevelWords& w) { return Record<BankDefenseCellObjectData>(w.Number(40)); });
    words.Add("vaultgate", [](LevelWords& w) {
        // Read first although the record takes it second. Moving it into the call would make the
        // order of the two numbers depend on the compiler.
        const int width = w.Number(3);
        return Record<BankGateCellObjectData>(w.Number(150), width);
    });
    words.Add("vaultfence", [](LevelWords& w) { return Record<BankFenceCellObjectData>(w.Number(5)); });
    words.Add("coin", [](LevelWords&) { return Record<BonusLevelCoinCellObjectData>(); },
              {Record<BonusLevelCoinCellObjectData>()});
}

} // namespace Puzzle::Match3
