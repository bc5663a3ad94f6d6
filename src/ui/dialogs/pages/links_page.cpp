/*
 * Builds the settings page that says which table holds the links and which of its fields name
 * predecessor, successor and relation type. The constructor gives the base class a getter and a
 * setter for the table. The other methods wrap further settings in values that are staged:
 * controls edit a waiting copy, and the writing lambdas run when the sheet applies the page. Some
 * of these lambdas write to two places that have to agree.
 */
#include <span>

#include "app/data/data_table_handler.h"
#include "app/data/interface.h"
#include "app/model/document/project.h"
#include "app/settings/global_data.h"
#include "app/settings/layout_attributes.h"
#include "app/settings/master_settings.h"
#include "app/settings/parameters.h"
#include "app/settings/schedule_data.h"
#include "ui/dialogs/pages/chart_pages.h"

namespace ui {
namespace {

constexpr int kLinksCaption = 18058;
constexpr app::TableKind kOfLinks = app::TableKind::relation;

}  // namespace

// The lambdas bind to the project itself and not to the context parameter, so they can still run
// after the constructor has returned.
KlAutoLinkPPG::KlAutoLinkPPG(const PageContext& context)
    : TablePage(kLinksCaption, DialogId::linksPage, context,
                {[&project = context.project] {
                   return project.getParameterData().getDataTableYcDCIndex(kOfLinks);
                 },
                 [&project = context.project](int index) {
                   app::RyParameterData& roles = project.getParameterData();
                   roles.setDataTableYcDCIndex(kOfLinks, index);
                   // Roles are kept in the parameters and in the layout attributes. Both are reset
                   // for links, as fields chosen for the former table mean nothing in the new one.
                   roles.resetEncryptedYcDCEntries(kOfLinks, project.getDataTableHandler());
                   project.getLayoutAttributesData().resetEncryptedYcDCEntries(kOfLinks);
                 }}) {}

Layout KlAutoLinkPPG::content() {
  app::RyLayoutAttributesData& layout = project().getLayoutAttributesData();
  app::RyMasterSettingsData& settings = holder().getMasterSettingsData();
  // Reads one flag but writes two. If they differ at first, the check box shows the one from the
  // master settings.
  const Value<bool> showsLinks{[&] { return settings.getBarLinksVisibleFlag(); },
                               [&](bool on) {
                                 layout.setShowLogicFlag(on);
                                 settings.setBarLinksVisibleFlag(on);
                               }};
  return column(check(u"Show &Links", staged(showsLinks)), dataGroup());
}

Layout KlAutoLinkPPG::dataGroup() {
  app::RyParameterData& roles = project().getParameterData();
  const FieldOffer offer{.keys = FieldOffer::Keys::never, .sorted = true};
  FieldOffer orNone = offer;
  orNone.emptyEntry = true;

  const auto keyFields = [&](std::span<const app::PseudoField> parts) {
    std::vector<Layout> fields;
    // The first part of a key has no empty entry, the later ones do. Of three parts, the first
    // must name a field, while the second and third may stay empty.
    for (const app::PseudoField part : parts)
      fields.push_back(roleField(part, fields.empty() ? offer : orNone).grow());
    return row(fields);
  };
  // The scheduler reads the same one.
  const Value<int> type{[&] { return roles.getEncryptedYcDCEntry(app::PseudoField::linkType); },
                        [&roles, &scheduler = project().getScheduleData()](int field) {
                          roles.setEncryptedYcDCEntry(app::PseudoField::linkType, field);
                          scheduler.setFieldIndex(app::ScheduleEntry::relationType, field);
                        }};
  return group(u"Data table and fields",
               form({{u"&Data table:", tableField().enabledIf([this] {
                        return project().getInterface().hasExtendedDataTables();
                      })},
                     {u"&Predecessor fields:", keyFields(app::kPredecessorParts)},
                     {u"&Successor fields:", keyFields(app::kSuccessorParts)},
                     {u"&Relation type field:", roleField(type, orNone)}}));
}

}  // namespace ui
