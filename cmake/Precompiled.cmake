# Qt's headers take most of the compiler's time, so the common ones are compiled once.
# Sources still include what they use: -DCMAKE_DISABLE_PRECOMPILE_HEADERS=ON shows it.

set(core_headers <QDateTime> <QDir> <QFile> <QFileInfo> <QHash> <QLocale> <QMap> <QObject> <QPointer>
    <QRegularExpression> <QSet> <QStringList> <QTimer> <QUrl> <QVariant>
    <algorithm> <cmath> <functional> <memory> <optional>)
set(widgets_headers ${core_headers} <QApplication> <QBoxLayout> <QCheckBox> <QComboBox> <QDialog> <QLabel>
    <QLineEdit> <QPushButton>)

file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/Empty.cpp CONTENT "")
foreach(kind core widgets)
    add_library(precompiled_${kind} STATIC ${PROJECT_BINARY_DIR}/Empty.cpp)
    set_target_properties(precompiled_${kind} PROPERTIES AUTOMOC OFF)
    target_precompile_headers(precompiled_${kind} PRIVATE ${${kind}_headers})
    target_link_libraries(precompiled_${kind} PRIVATE Qt6::Core Qt6::Network)
endforeach()
target_link_libraries(precompiled_widgets PRIVATE Qt6::Widgets)

# rankora_precompile(target core|widgets)
function(rankora_precompile target kind)
    target_precompile_headers(${target} REUSE_FROM precompiled_${kind})
endfunction()
