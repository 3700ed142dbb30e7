namespace Corvane.Desktop; internal static class Program { private static void Main() { } }
