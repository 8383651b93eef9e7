package norvane.device

import android.os.Build
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** Reports which store installed the app, since that's where its updates come from. */
class InstallSourceModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("InstallSource")

    Function("getInstallerPackageName") {
      installerPackageName()
    }
  }

  private fun installerPackageName(): String? {
    val context = appContext.reactContext ?: throw Exceptions.ReactContextLost()
    return if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.R) {
      context.packageManager.getInstallSourceInfo(context.packageName).installingPackageName
    } else {
      @Suppress("DEPRECATION")
      context.packageManager.getInstallerPackageName(context.packageName)
    }
  }
}
