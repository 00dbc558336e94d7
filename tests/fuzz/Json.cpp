/*
 * Parses arbitrary bytes and reads one member of the result as text.
 */
#include "base/Json.h"

#include "tests/fuzz/Fuzz.h"

FUZZ(Json, R"({"a":[1,-2.5e3,"\u00fc",null,true],"b":{"c":{}}})", "[[[[]]]]") {
    if (const auto json = tilvora::parseJson(bytes)) (void)(*json)["a"].text();
}
