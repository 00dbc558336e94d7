/*
 * Parses arbitrary bytes, writes the tree and parses that again, with a few lookups in between.
 */
#include "base/Xml.h"

#include "tests/fuzz/Fuzz.h"

FUZZ(Xml, "<?xml version=\"1.0\"?><a b='1&amp;'><c>t &#252; <![CDATA[x]]></c><n:d xmlns:n='u'/></a>",
     "<!DOCTYPE a [<!ENTITY x \"xxxx\">]><a>&x;</a>",
     "<PKT><Id mid=\"2\"/><Method n=\"Meld\"><P n=\"Result\" v=\"OK\"/></Method></PKT>") {
    const auto xml = tilvora::parseXml(bytes);
    if (!xml) return;
    const auto again = tilvora::parseXml(xml->write());
    (void)xml->text();
    (void)xml->child("c/d").text();
    // The comparison only has to survive; its answer isn't checked.
    if (again) (void)again->sameContent(*xml);
}
