#pragma once

#include <gtest/gtest.h>

#include "tests/TestClient.h"

namespace tilvora {

/// A client at home. Tests of what happens in rooms and games begin here.
struct GameTest : testing::Test, TestClient {
    GameTest() { goHome(); }
};

}  // namespace tilvora
