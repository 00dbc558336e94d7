#include "framework/records/CommunityProduct.h"

#include "base/Fields.h"

namespace tilvora {

namespace {

constexpr Field<CommunityUserProduct> FIELDS[] = {
    {"ProductID", &CommunityUserProduct::id},
    {"ProductPrice", &CommunityUserProduct::price},
    {"ProductName", &CommunityUserProduct::name},
    {"Type", &CommunityUserProduct::type},
};

}  // namespace

std::vector<CommunityUserProduct> parseUserProductListObject(const Xml& list) {
    std::vector<CommunityUserProduct> products;
    for (const Xml& item : list.children("UserProduct")) products.push_back(readFields(item, FIELDS));
    return products;
}

Xml parseUserProductToXML(const CommunityUserProduct& product) {
    Xml xml("UserProduct");
    writeFields(xml, product, FIELDS);
    return xml;
}

}  // namespace tilvora
