namespace Corvane.Play; internal static class Program { private static void Main() { } }
