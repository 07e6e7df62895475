/*
 * Hands out consecutive numbers from 0; the counter is constant-initialized, so it is ready before
 * any dynamic initializer draws from it.
 */
#include "base/TypeKey.h"

namespace Base::Detail {

namespace {
int count = 0;
}

int NextInterfaceNumber() { return count++; }

} // namespace Base::Detail

int Base::InterfaceCount() { return Detail::count; }
