#include "bench/Bench.h"
#include "core/GlobalModule.h"
#include "engines/windows/EngineList.h"

#include <QApplication>
#include <QRadioButton>

using namespace Qt::StringLiterals;

/// The time until a host's window shows its engines, and until they stand in another order.
int main(int argc, char *argv[])
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    const QApplication application(argc, argv);

    constexpr int Engines = 2000;
    KeyedDataFile &definitions = GlobalModule::EngineDefinitionStore;
    QStringList names;
    for (int i = 0; i < Engines; ++i) {
        const QString name = u"Engine%1"_s.arg(i * 7919 % Engines);
        names.append(name);
        definitions.SetValue(name + "Region"_L1, i % 2 == 0 ? u"Global"_s : u"Italy"_s);
        definitions.SetValue(name + "LinkPopularity"_L1, QString::number(i * 31 % 1009));
        definitions.SetValue(name + "SubmitterName"_L1, u"Engine%1"_s.arg(i / 2));
    }
    definitions.SetValue(u"RegionList"_s, u"All,Italy"_s);

    for (const bool isSubmitter : {false, true}) {
        std::vector<double> opening;
        std::vector<double> sorting;
        for (int round = 0; round < 5; ++round) {
            std::unique_ptr<EngineList> list;
            opening.push_back(Bench::Milliseconds([&] {
                list = std::make_unique<EngineList>();
                list->SetShowSubmittingIncludes(isSubmitter);
                list->InitEngines(names.join(u','), {}, u"Search Engine"_s);
                list->SetSelEngineList({});
                list->show();
                QApplication::processEvents();
            }));
            auto *order = list->findChild<QRadioButton *>(u"optSortbyImportance"_s);
            sorting.push_back(Bench::Milliseconds([&] {
                order->setChecked(true);
                QApplication::processEvents();
            }));
        }
        const char *kind = isSubmitter ? "sites with the engines they feed" : "engines";
        std::printf("EngineList: %d %s: opens in %.1f ms, sorts in %.1f ms\n", Engines, kind,
                    Bench::Median(opening), Bench::Median(sorting));
    }
}
