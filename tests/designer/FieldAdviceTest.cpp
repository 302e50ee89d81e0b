// What `content check` advises in place of a tower's field or selector that there is not.

#include <fmt/core.h>

#include "ContentFolder.h"

namespace designer {
namespace {

// The templates of the shop's towers, and one tower that shoots, pays and stuns.
class FieldAdvice : public ContentFolder {
protected:
    FieldAdvice() {
        for (const char* file : {"game/common/arms.xml", "game/common/parts.xml"})
            Write(file, util::ReadText(fs::path("content") / file));
    }

    void Check(std::string_view tower, std::string_view attack, std::string_view upgrade, std::string_view edits) {
        WriteGame(fmt::format(R"(<include file="game/common/arms.xml"/><Family>
            <Vezado name="Pea" towerSet="Primary" cost="200" reach="30" {}>
                <with.FloatVariable id="pods" value="3"/>
                <Aimed name="Attack">
                    <Weapon name="Weapon" rate="pace" {}>
                        <with.SingleEmission/>
                        <Shell name="Pod" display="Shots/Pod" into="Husk"/>
                    </Weapon>
                    <Spray name="Husk" count="pods"><with.Stings type="Sharp"/><with.Stuns seconds="1"/></Spray>
                    <Drop name="Coin" worth="20"/>
                </Aimed>
            </Vezado>
            <Upgrade name="More" path="1" tier="1" {}>{}</Upgrade></Family>)",
                              tower, attack, upgrade, edits));
        Run({"check", folder, "rules"});
    }
};

TEST_F(FieldAdvice, SaysWhereAnEditFindsTheField) {
    constexpr struct {
        const char *edit, *told;
    } cases[] = {
        // By the template's parameter
        {R"(<Set on="Damage" type="Normal"/>)", R"('type': write damageType="Normal")"},
        {R"(<Set on="Coin" worth="400"/>)", R"('worth': write on="Coin/Cash" minimum="400" maximum="400")"},
        {R"(<Set on="#stunCarriers" carriers="0.5"/>)", R"(: write preventMutation="false" lifespanOverride="0.5")"},
        // On and below what it names
        {R"(<Set on="Husk" count="x+2"/>)", R"('count': write on="Husk/ArcEmission" count="x+2")"},
        {R"(<Set on="Pod" speed="x*2"/>)", R"('speed': write on="Pod/TravelStrait" speed="x*2")"},
        {R"(<Set on="#stun" duration="4"/>)", R"('duration': write lifespan="4")"},
        {R"(<Set on="Weapon" display="Shots/Pea"/>)", R"('display': write on="Pod" display="Shots/Pea")"},
        // Beside it
        {R"(<Set on="Pod" damageType="Normal"/>)", R"('damageType': write on="Damage" damageType="Normal")"},
        {R"(<Set on="#reach" by="8"/>)", R"('by': write value="x+8")"},
        {R"(<Set on="Damage" damagType="Normal"/>)", "did you mean 'damageType'?"},
        {R"(<Set on="SingleEmission" banana="1"/>)", "SingleEmission has no field 'banana' ("},
        {R"(<Set on="Tower" pace="x/2"/>)", R"('pace': write on="#pace" value="x/2")"},
        {R"(<Faster of="2" by="2"/>)", "has no field 'of': <Faster> has only by ("},
        {R"(<Faster on="Weapon" by="2"/>)", ": <Faster> has only by ("},
        // What it calls the thing
        {R"(<More of="pod" by="1"/>)", "'#pod' matches nothing: write '#pods'"},
        {R"(<Set on="pods" value="x+1"/>)", "'pods' matches nothing: write '#pods'"},
        {R"(<Set on="#Weapon" rate="2"/>)", "'#Weapon' matches nothing: write 'Weapon'"},
        {R"(<Set on="Pea" range="40"/>)", "'Pea' matches nothing: write 'Tower'"},
        {R"(<Set on="Spray" pierce="2"/>)", "'Spray' matches nothing: Spray is a template, so write 'Husk'"},
        {R"(<Set on="Vezado" range="40"/>)", "Vezado is a template, so write 'Tower'"},
        {R"(<Set on="Husk/Stings" damage="2"/>)", "Stings is a template, so write 'Husk/Damage'"},
        {R"(<Set on="Upgrade" cost="500"/>)", "'Upgrade' matches nothing: edits change the tower, so write this into"},
        {R"(<Set on="Tower" cost="500"/>)", "nobody pays for a tower that is there already: write the cost into"},
        {R"(<Set on="Stings" damage="2"/>)", "'Stings' matches nothing: Stings is a template, so write 'Damage'"},
        {R"(<Set on="with.Damage" damage="2"/>)", "'with.Damage' matches nothing: write 'Damage'"},
        {R"(<Set on="Husk/AcrEmission" count="2"/>)", "'Husk/AcrEmission' matches nothing: write 'Husk/ArcEmission'"},
        {R"(<Set on="Husk/MoveBack" layers="2"/>)", R"(: <Add to="Husk"><with.MoveBack/></Add> adds one)"},
        {R"(<with.KeenEyed/>)", "there is no component or template 'KeenEyed': write <KeenEyed>, without 'with.'"},
        {R"(<Add><RateSupport radius="reach"/></Add>)", "'radius': it reaches as far as its tower"},
        {R"(<Add><with.DiscountZone multiplier="0.1"/></Add>)", R"('multiplier': write discountMultiplier="0.1")"},
        {R"(<Add><with.DamageSupport damage="1"/></Add>)", R"('damage': write increase="1")"},
        {R"(<Add><with.PierceSupport amount="1"/></Add>)", R"('amount': write pierce="1")"},
        {R"(<Add><Projectile speed="9"/></Add>)", "'speed': <with.TravelStrait speed=…/> has it"},
        {R"(<Add><Bolt range="9"/></Add>)", R"('range': write far="9")"},
        {R"(<Add><Bolt lifespan="2"><with.Knockback/></Bolt></Add>)", "'lifespan': how far it flies is far="},
        // What others call it
        {R"(<Add><with.CashPerRound/></Add>)", "'CashPerRound': is it <with.PerRoundCashBonusTower>?"},
        {R"(<Add><with.StunAllQuorbs/></Add>)", "'StunAllQuorbs': is it <with.Stuns>?"},
        {R"(<Add><SlowAura/></Add>)", "'SlowAura': is it <with.SlowQuorbsZone>?"},
        {R"(<Set on="#pods" value="pods+1"/>)", "write x in place of 'pods'"},
    };
    for (const auto& [edit, told] : cases) {
        Check("", "", "", edit);
        EXPECT_THAT(err, HasSubstr(told)) << edit;
    }
}

TEST_F(FieldAdvice, SaysWhatAnElementCallsIt) {
    Check(R"(damage="2")", R"(speed="3")", "", "");
    EXPECT_THAT(err, AllOf(HasSubstr(R"('damage': write sting="2")"), HasSubstr("'speed': write it into <Shell>")));
    Check("", R"(range="40")", "", "");
    EXPECT_THAT(err, HasSubstr(R"('range': it is that of the Attack, so write reach="40" for the tower)"));
    Check(R"(dept="2")", "", "", "");
    EXPECT_THAT(err, HasSubstr("has no field 'dept': did you mean 'depth'?"));
    Check("", "", R"(price="90" xp="400")", "");
    EXPECT_THAT(err, AllOf(HasSubstr(R"('price': write cost="90")"), HasSubstr(R"('xp': write xpCost="400")")));
}

}  // namespace
}  // namespace designer
