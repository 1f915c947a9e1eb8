#pragma once

#include <QStringList>

/// What people type and paste where they are asked for a site or a page.
namespace MissionModule {
/// The addresses in the text, each with its scheme if it has one. An entry without any stays as it was typed.
QStringList TypedAddresses(const QString &typed);
/// The sites in the text, as missions hold them: "shop.example, b.example" of a list in whatever form,
/// each without its scheme, usual port, home page and query.
QString SiteAddresses(const QString &typed);
/// For a box that takes one.
bool NamesSeveralSites(const QString &typed);
/// The first of them, as windows for a single site hold it: "https://" stays.
QString FirstDomain(const QString &typed);
/// Pages, one a line: addresses, or names such as "blog/tea.htm", without what says only how a visitor came.
QStringList PageAddresses(const QString &typed);
/// Stored addresses, or several with commas, without "https://" too.
QString BareAddresses(const QString &stored);

enum class HostForm { Whole, OneName, None };
/// "shop.example", "[::1]:8080"; "intranet"; "My Shop".
HostForm FormOfHost(const QString &site);
} // namespace MissionModule
