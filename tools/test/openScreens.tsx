import { NavigationContainer } from "@react-navigation/native";
import { createNativeStackNavigator } from "@react-navigation/native-stack";
import { render } from "@testing-library/react";
import type { ComponentType } from "react";
import { SafeAreaProvider } from "react-native-safe-area-context";
import { QueryProvider } from "@/base/query/QueryProvider";
import { LayerHost } from "@/ui/layer/LayerHost";

const Stack = createNativeStackNavigator();

/** Renders screens, by name, in a stack like the app's. Without `routes`, the first one is open. */
export const openScreens = (
  screens: Record<string, ComponentType>,
  routes?: { name: string; params?: object }[],
) =>
  render(
    <SafeAreaProvider>
      <QueryProvider>
        <NavigationContainer initialState={routes && { index: routes.length - 1, routes }}>
          <LayerHost>
            <Stack.Navigator>
              {Object.entries(screens).map(([name, component]) => (
                <Stack.Screen key={name} name={name} component={component} />
              ))}
            </Stack.Navigator>
          </LayerHost>
        </NavigationContainer>
      </QueryProvider>
    </SafeAreaProvider>,
  );
