/*
 * Reads lists of products and writes the body of a purchase. One table serves both directions, so
 * a changed path affects what is sent as well as what is read.
 */
#include "framework/records/CommunityProduct.h"

#include "base/Fields.h"
#include "base/Xml.h"

namespace tilvora {

namespace {

constexpr Field<CommunityUserProduct> FIELDS[] = {
    {"ProductID", &CommunityUserProduct::id},
    {"ProductPrice", &CommunityUserProduct::price},
    {"ProductName", &CommunityUserProduct::name},
    {"Type", &CommunityUserProduct::type},
};

}  // namespace

CommunityUserProductList parseUserProductListObject(const Xml& xml) {
    CommunityUserProductList list;
    for (const Xml& item : xml.children("UserProduct")) list.products.push_back(readFields(item, FIELDS));
    const std::string balance = xml.attribute("UserBalance");
    // Only an attribute with text sets the balance. Thus "0" means no coins are left, while an
    // absent value means that the answer told nothing about them.
    if (!balance.empty()) list.userBalance = toInt(balance);
    return list;
}

Xml parseUserProductToXML(const CommunityUserProduct& product) {
    Xml xml("UserProduct");
    writeFields(xml, product, FIELDS);
    return xml;
}

}  // namespace tilvora
