#include "authoring/components/Row.h"

// What all families stand on, and the components that only hold something for others.
namespace authoring {

void AddBasics(Catalogue& c) {
    c.Base("Component", "").Leaves({"name"});
    c.Base("CascadingItemProxy", "Component").Proxy();
    c.Base("Upgradeable", "Component").Named(Naming::Object).Caches();

    c.Base("Variable", "CascadingItemProxy");
    c.Helper("FloatVariable", "Variable").Has(Kind::Float, {"value"});
    c.Helper("FloatVariableQuorb", "FloatVariable");
    c.Helper("FloatVariableRank", "FloatVariable");
    c.Helper("StringVariable", "Variable").Has(Kind::Text, {"value"});
    c.Helper("StringVariableQuorb", "StringVariable");
    c.Helper("ModVariables", "CascadingItemProxy").Has(Kind::Object, {"from"});

    c.Helper("Disabler", "CascadingItemProxy").Has(Kind::Component, {"component"}).Has(Kind::Bool, {"isDisabled"});
    c.Helper("DisablerTower", "Disabler").Has(Kind::Text, {"disableComponentById"});
    c.Helper("DisablerQuorb", "Disabler");

    c.Add("Effect", "CascadingItemProxy")
        .Needs({"display"})
        .Path("display", "assetId")
        .Lifespan("lifespan", "display", Playing::Particles)
        .Start("scale", "1")
        .Start("lifespan", "-1");

    c.Helper("OverlayGroup")
        .Has(Kind::Asset, {"red", "redRegrow", "blue", "blueRegrow", "green", "greenRegrow", "yellow", "yellowRegrow",
                           "pink", "pinkRegrow", "white", "whiteRegrow", "rozu", "rir", "vizi", "zoz", "bad"})
        .Has(Kind::Int, {"layer"});
    c.Helper("SpriteGroup").Needs({"sprites"}).Has(Kind::Text, {"sprites"});   // of assets, "A*3,B" for A, A, A, B
    c.Helper("PointSource").Needs({"points"}).Has(Kind::Numbers, {"points"});  // x y z of each
    c.Helper("AnimCurve").Has(Kind::Text, {"curve"}).Requires({"curve"});      // a formula in t, from 0 to 1
    c.Helper("LodGroup");
    c.Helper("VezadoAnimationController");
}

}  // namespace authoring
