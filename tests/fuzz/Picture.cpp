/*
 * Hands arbitrary bytes to the picture decoder; its result isn't looked at.
 */
#include "device/Picture.h"

#include "tests/fuzz/Fuzz.h"
#include "tests/fuzz/Pictures.h"

FUZZ(Picture, tilvora::pictures::PNG, tilvora::pictures::JPEG, tilvora::pictures::GIF) {
    (void)tilvora::decode(bytes);
}
