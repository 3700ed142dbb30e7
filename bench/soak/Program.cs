namespace Corvane.Soak; internal static class Program { private static void Main() { } }
