/*
 * Checks how Base::CallbackCounter counts: 2 expected calls plus 1 make 3, so the third call
 * triggers the callback and two further ones do nothing.
 */
#include "base/CallbackCounter.h"

#include <gtest/gtest.h>

TEST(CallbackCounter, CallsBackOnceAfterTheExpectedNumberOfCalls) {
    int calls = 0;
    Base::CallbackCounter counter([&] { ++calls; });
    counter.RegisterCallbacksCount(5);
    counter.RegisterCallbacksCount(2); // replaces the 5
    counter.RegisterCallback();
    for (int i = 0; i < 2; ++i) counter.InvokeCallback();
    EXPECT_EQ(calls, 0);
    for (int i = 0; i < 3; ++i) counter.InvokeCallback();
    EXPECT_EQ(calls, 1);
}
