/*
 * Proves the order in which a MainManager ends its parts: the home screen, then the features, then
 * the shop. A Witness feature is added while the game is built, and its destructor writes into a
 * log which parts still exist. The test resets the game and reads that log.
 */
#include "app/features/FeaturesManager.h"
#include "app/shop/Shop.h"
#include "tests/meta/home/WholeGame.h"

using namespace Dodi;

namespace {

struct WitnessConfig final : RemoteConfigForControllerWithInstance<WitnessConfig> {};

/// Feature that notes at its end whether the home screen and the shop still exist.
class Witness final : public FeatureController {
public:
    Witness(MainManager& game, std::string& log) : FeatureController("Witness", Config()), game(game), log(log) {
        // After the constructor only the callback owns this object, so the weak pointer expires
        // when the shop drops the callback.
        const auto partOfShop = std::make_shared<int>();
        shop = partOfShop;
        game.shop.purchases.MayDeliverQuietly = [partOfShop] { return true; };
    }
    ~Witness() override {
        log += game.CurrentHome ? "home " : "";
        log += shop.expired() ? "" : "shop ";
    }

protected:
    void Activate(Outcome done) override { done(true); }
    void Deactivate(Outcome done, bool isForced) override { done(isForced); }

private:
    static const WitnessConfig& Config() {
        static const WitnessConfig config;
        return config;
    }

    MainManager& game;
    std::string& log;
    std::weak_ptr<int> shop;
};

} // namespace

TEST_F(WholeGame, EndsFeaturesAfterTheHomeScreenAndBeforeTheShop) {
    // Witness keeps a reference to this local, so the game has to end inside the test.
    std::string log;
    game.emplace(*sounds,
                 FeatureSet{{}, [&](MainManager& newGame) { newGame.features.AddFeature<Witness>(newGame, log); }});
    game->Start();
    Play(3);
    ASSERT_FALSE(game->features.Features().empty());
    // Without a home screen here, its absence from the log would prove nothing.
    ASSERT_TRUE(game->CurrentHome);
    game.reset();
    EXPECT_EQ(log, "shop ");
}
